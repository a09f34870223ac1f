@SCRIPT
'$include "jescript.sbh"
sub Sub_1
  ok=JE_Create(WORK,je_piece,je_grp,"1")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_GEOMETRY,"AGIE.USING_########.###",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_PUNCH,c_punch,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_ENTRYMODE,c_entlib,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_HEIGHT,"40.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_POSZ,"-60.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_PRIORITY,"1",je_dim)
  ok=JE_CreateStartPoint(WORK,"StartPoint",je_piece,je_grp,"1")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_STP,"StartPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_STPMODE,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"1","StartPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"1","StartPoint",ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"1","StartPoint",ID_POSZ,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"1","StartPoint",ID_POSX_S,"0.5",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"1","StartPoint",ID_POSY_S,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"1","StartPoint",ID_POSZ_S,"40.0",je_dim)
  ok=JE_CreatePoint("pt1",je_piece,je_grp,"1")
  ok=JE_AttribObject(POINT,SETATTR,je_piece,je_grp,"1","pt1",ID_NSENTENCE,"3",je_dim)
  ok=JE_AttribObject(POINT,SETATTR,je_piece,je_grp,"1","pt1",ID_PERSENTENCE,"1.00",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_SEPCUT,"35.708",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_REVCUT,"T",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_I_TYPE,c_radius_sv,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_E_TYPE,c_radius_rf,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_E_VALUE,"0.25",je_dim)
  ok=JE_CreateQuality(je_piece,"Ra1.8_Te8.0_Tkm10","1.8,8.0,10.0",je_q1)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"1",NULL,ID_QUALITY,je_q1,je_dim)
end sub
sub Sub_2
  ok=JE_Create(WORK,je_piece,je_grp,"2")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_GEOMETRY,"AGIE.USING_########.###",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_PUNCH,c_punch,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_ENTRYMODE,c_entlib,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_HEIGHT,"40.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_POSX,"60.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_POSZ,"-60.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_PRIORITY,"2",je_dim)
  ok=JE_CreateStartPoint(WORK,"StartPoint",je_piece,je_grp,"2")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_STP,"StartPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_STPMODE,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"2","StartPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"2","StartPoint",ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_SEPCUT,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_REVCUT,"T",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_I_TYPE,c_radius_sv,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_E_TYPE,c_radius_rf,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_E_VALUE,"0.25",je_dim)
  ok=JE_CreateQuality(je_piece,"Ra2.8_Te12.0_Tkm15","2.8,12.0,15.0",je_q1)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"2",NULL,ID_QUALITY,je_q1,je_dim)
end sub
sub main
ok=JE_Initiate
if (ok=0) then
  '--------------------
  'Dois perfis
  '--------------------
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_HEIGHT,"60.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_NOMEOBJ,"????????.???",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_MATERIAL,"HM",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_THREAD,"Coated 0.20",je_dim)
  '--------------------
  'Subrotinas
  '--------------------
  Sub_1
  Sub_2
  '--------------------
  'FINAL
  '--------------------
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_POSPOSX,"-19.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_POSPOSY,"-15.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_DIML,"84.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_DIMB,"30.0",je_dim)
  ok=JE_GenerateCuts(PIECE,je_piece,je_grp,NULL,ASDELETE,NULL)
  ok=JE_GenerateCuts(PIECE,je_piece,je_grp,NULL,ASAGIE,NULL)
  ok=JE_AttribObject(ASCH,SETATTR,je_piece,je_grp,"2","1",ID_EVTACT,"SEFA+8014+;+",je_dim)
  ok=JE_AttribObject(ASCH,SETATTR,je_piece,je_grp,"1","1",ID_TEC,"Str,52,;",je_dim)
  ok=JE_AttribObject(ASCH,SETATTR,je_piece,je_grp,"2","1",ID_TEC,"Str,52,;",je_dim)
  ok=JE_ClosePiece(je_piece)
else
  stop
  end if
end sub

@ISO
(1)
N00001 G00 X10.0 Y0.0 Z0.0 
       G00 X10.0 Y0.0 Z40.0 ;
N00002 G01 Y8.0 
       G01 Y7.0 ;
N00003 G03 X8.0 Y10.0 I-2.0 
       G03 X7.0 Y10.0 I-3.0 ;
N00004 G01 X-8.0 
       G03 X-7.999999 Y9.999999 I-7.5 J-7.5 ;
N00005 G03 X-10.0 Y8.0 J-2.0 
       G01 X-10.0 Y8.0 ;
N00006 G03 Y0.0 J-4.0 
       G02 Y0.0 J-4.0 ;
N00007 G01 X10.0 
       G01 X9.0 ;
N00008 M02 ;

@ISO
(2)
N00001 G00 X-10.0 Y0.0 Z0.0 
       G00 X-9.5 Y0.0 Z40.0 ;
N00002 G02 X-30.0 I-10.0 
       G02 X-30.5 I-10.5 ;
N00003 G02 X-10.0 I10.0 
       G02 X-9.5 I10.5 ;
N00004 M02 ;

