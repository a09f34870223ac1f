@SCRIPT
'$include "jescript.sbh"
sub Sub_1
  ok=JE_Create(WORK,je_piece,je_grp,"Furo guia")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_GEOMETRY,"AGIE.USING_########.###",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_PUNCH,c_die,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_ENTRYMODE,c_enttan,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_HEIGHT,"20.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_POSX,"2.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_POSZ,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_PRIORITY,"1",je_dim)
  ok=JE_CreateStartPoint(WORK,"StartPoint",je_piece,je_grp,"Furo guia")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_STP,"StartPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_STPMODE,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Furo guia","StartPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Furo guia","StartPoint",ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_SEPCUT,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_I_TYPE,c_radius_rm,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_E_TYPE,c_radius_rm,je_dim)
  ok=JE_CreateQuality(je_piece,"Ra1.8_Te8.0_Tkm10","1.8,8.0,10.0",je_q1)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Furo guia",NULL,ID_QUALITY,je_q1,je_dim)
end sub
sub Sub_2
  ok=JE_Create(WORK,je_piece,je_grp,"Corte de topo")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_GEOMETRY,"AGIE.USING_########.###",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_POSX,"40.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_POSY,"-15.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_POSZ,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_PUNCH,c_right,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_ENTRYMODE,c_entlib,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_EXITMODE,c_entlib,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_HEIGHT,"20.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_PRIORITY,"2",je_dim)
  ok=JE_CreateStartPoint(WORK,"StartPoint",je_piece,je_grp,"Corte de topo")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_STPENTRY,"StartPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_STPOPEN,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Corte de topo","StartPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Corte de topo","StartPoint",ID_POSY,"0.0",je_dim)
  ok=JE_CreateStartPoint(WORK,"EndPoint",je_piece,je_grp,"Corte de topo")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_STPEXIT,"EndPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_STPOPEX,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Corte de topo","EndPoint",ID_POSX,"25.125",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Corte de topo","EndPoint",ID_POSY,"29.5",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_SEPCUT,"25.6257",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_I_TYPE,c_radius_rm,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_E_TYPE,c_radius_rm,je_dim)
  ok=JE_CreateQuality(je_piece,"Ra2.8_Te12.0_Tkm15","2.8,12.0,15.0",je_q1)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Corte de topo",NULL,ID_QUALITY,je_q1,je_dim)
end sub
sub main
ok=JE_Initiate
if (ok=0) then
  '--------------------
  'Matriz 7
  '--------------------
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_HEIGHT,"20.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_NOMEOBJ,"????????.???",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_MATERIAL,"ST",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_THREAD,"Brass 0.25",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_POSX,"-2.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_POSY,"0.0",je_dim)
  '--------------------
  'Subrotinas
  '--------------------
  Sub_1
  Sub_2
  '--------------------
  'FINAL
  '--------------------
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_POSPOSX,"-20.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_POSPOSY,"-20.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_DIML,"90.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_DIMB,"50.0",je_dim)
  ok=JE_GenerateCuts(PIECE,je_piece,je_grp,NULL,ASDELETE,NULL)
  ok=JE_GenerateCuts(PIECE,je_piece,je_grp,NULL,ASAGIE,NULL)
  ok=JE_AttribObject(ASCH,SETATTR,je_piece,je_grp,"Furo guia","1",ID_EVTACT,"SEFA+8014+;+",je_dim)
  ok=JE_ClosePiece(je_piece)
else
  stop
  end if
end sub

@ISO
(Furo guia)
N00001 G00 X8.0 Y0.0 Z-20.0 ;
N00002 G01 Y3.0 ;
N00003 G03 X5.0 Y6.0 I-3.0 ;
N00004 G01 X-6.0 ;
N00005 G03 Y-6.0 J-6.0 ;
N00006 G01 X5.0 ;
N00007 G03 X8.0 Y-3.0 J3.0 ;
N00008 G01 Y0.0 ;
N00009 M02 ;

@ISO
(Corte de topo)
N00001 G00 X0.0 Y5.0 Z-20.0 ;
N00002 G01 Y15.5 ;
N00003 G02 X4.0 Y19.5 I4.0 ;
N00004 G01 X10.125 ;
N00005 G03 X13.125 Y20.5 J5.0 ;
N00006 G01 X21.125 Y26.5 ;
N00007 M02 ;

