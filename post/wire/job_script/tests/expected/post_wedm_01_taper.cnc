@SCRIPT
'$include "jescript.sbh"
sub Sub_1
  ok=JE_Create(WORK,je_piece,je_grp,"Estreita")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_GEOMETRY,"AGIE.USING_########.###",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_PUNCH,c_die,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_ENTRYMODE,c_enttan,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_TAPER,"-1.4321",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_HEIGHT,"20.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_POSY,"-2.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_POSZ,"-20.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_PRIORITY,"1",je_dim)
  ok=JE_CreateStartPoint(WORK,"StartPoint",je_piece,je_grp,"Estreita")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_STP,"StartPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_STPMODE,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Estreita","StartPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Estreita","StartPoint",ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_SEPCUT,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_I_TYPE,c_radius_rm,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_E_TYPE,c_radius_rm,je_dim)
  ok=JE_CreateQuality(je_piece,"Ra2.8_Te12.0_Tkm15","2.8,12.0,15.0",je_q1)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Estreita",NULL,ID_QUALITY,je_q1,je_dim)
end sub
sub Sub_2
  ok=JE_Create(WORK,je_piece,je_grp,"Alarga")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_GEOMETRY,"AGIE.USING_########.###",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_PUNCH,c_die,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_ENTRYMODE,c_enttan,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_HEIGHT,"20.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_POSX,"30.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_POSY,"-2.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_POSZ,"-20.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_PRIORITY,"2",je_dim)
  ok=JE_CreateStartPoint(WORK,"StartPoint",je_piece,je_grp,"Alarga")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_STP,"StartPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_STPMODE,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Alarga","StartPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Alarga","StartPoint",ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_SEPCUT,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_I_TYPE,c_radius_rm,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_E_TYPE,c_radius_rm,je_dim)
  ok=JE_CreateQuality(je_piece,"Ra2.8_Te12.0_Tkm15","2.8,12.0,15.0",je_q1)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Alarga",NULL,ID_QUALITY,je_q1,je_dim)
end sub
sub main
ok=JE_Initiate
if (ok=0) then
  '--------------------
  'Conicos
  '--------------------
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_HEIGHT,"20.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_NOMEOBJ,"????????.???",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_MATERIAL,"ST",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_THREAD,"Brass 0.25",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_POSY,"0.0",je_dim)
  '--------------------
  'Subrotinas
  '--------------------
  Sub_1
  Sub_2
  '--------------------
  'FINAL
  '--------------------
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_POSPOSX,"-7.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_POSPOSY,"-14.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_DIML,"52.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_DIMB,"28.0",je_dim)
  ok=JE_GenerateCuts(PIECE,je_piece,je_grp,NULL,ASDELETE,NULL)
  ok=JE_GenerateCuts(PIECE,je_piece,je_grp,NULL,ASAGIE,NULL)
  ok=JE_ClosePiece(je_piece)
else
  stop
  end if
end sub

@ISO
(Estreita)
N00001 G00 X10.0 Y2.0 Z0.0 ;
N00002 G01 Y5.0 ;
N00003 G03 X-2.0 I-6.0 ;
N00004 G01 Y-1.0 ;
N00005 G03 X10.0 I6.0 ;
N00006 G01 Y2.0 ;
N00007 M02 ;

@ISO
(Alarga)
N00001 G00 X10.0 Y2.0 Z0.0 
       G00 X10.5 Y2.0 Z20.0 ;
N00002 G01 Y5.0 
       G01 Y5.0 ;
N00003 G03 X-2.0 I-6.0 
       G03 X-2.5 I-6.5 ;
N00004 G01 Y-1.0 
       G01 Y-1.0 ;
N00005 G03 X10.0 I6.0 
       G03 X10.5 I6.5 ;
N00006 G01 Y2.0 
       G01 Y2.0 ;
N00007 M02 ;

