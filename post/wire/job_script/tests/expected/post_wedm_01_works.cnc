@SCRIPT
'$include "jescript.sbh"
sub Sub_1
  ok=JE_Create(GROUP,je_piece,"collar_1",NULL)
  ok=JE_AttribObject(GROUP,SETATTR,je_piece,"collar_1",NULL,NULL,ID_SORTOF,c_collar,je_dim)
  ok=JE_AttribObject(GROUP,SETATTR,je_piece,"collar_1",NULL,NULL,ID_COLLAR,c_collar2,je_dim)
  ok=JE_AttribObject(GROUP,SETATTR,je_piece,"collar_1",NULL,NULL,ID_PRIORITY,"1",je_dim)
  ok=JE_Create(WORK,je_piece,"collar_1","Gola reta")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_GEOMETRY,"AGIE.USING_########.###",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_PUNCH,c_die,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_ENTRYMODE,c_entlib,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_HEIGHT,"5.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_SORTOF,c_collar2,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_POSZ,"0.0",je_dim)
  ok=JE_CreateStartPoint(WORK,"StartPoint",je_piece,"collar_1","Gola reta")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_STP,"StartPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_STPMODE,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,"collar_1","Gola reta","StartPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,"collar_1","Gola reta","StartPoint",ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_SEPCUT,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_CLEARANCE,"0.005",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_I_TYPE,c_radius_rf,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_I_VALUE,"0.4",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_E_TYPE,c_radius_sv,je_dim)
  ok=JE_CreateQuality(je_piece,"Ra0.8_Te5.0_Tkm6","0.8,5.0,6.0,F,T,F",je_q1)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_QUALITY,je_q1,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola reta",NULL,ID_WORKCOND,"2",je_dim)
end sub
sub Sub_2
  ok=JE_Create(WORK,je_piece,"collar_1","Gola conica")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_GEOMETRY,"AGIE.USING_########.###",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_PUNCH,c_die,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_ENTRYMODE,c_entlib,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_TAPER,"-1.5",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_HEIGHT,"30.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_SORTOF,c_collar3,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_POSZ,"-5.0",je_dim)
  ok=JE_CreateStartPoint(WORK,"StartPoint",je_piece,"collar_1","Gola conica")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_STP,"StartPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_STPMODE,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,"collar_1","Gola conica","StartPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,"collar_1","Gola conica","StartPoint",ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_SEPCUT,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_I_TYPE,c_radius_rf,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_I_VALUE,"0.4",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_E_TYPE,c_radius_sv,je_dim)
  ok=JE_CreateQuality(je_piece,"Ra2.8_Te12.0_Tkm15","2.8,12.0,15.0",je_q1)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"collar_1","Gola conica",NULL,ID_QUALITY,je_q1,je_dim)
end sub
sub Sub_3
  ok=JE_Create(WORK,je_piece,je_grp,"Puncao com apoio de")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_GEOMETRY,"AGIE.USING_########.###",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_PUNCH,c_punch,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_ENTRYMODE,c_entlib,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_HEIGHT,"30.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_POSX,"20.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_POSY,"-3.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_POSZ,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_PRIORITY,"2",je_dim)
  ok=JE_CreateStartPoint(WORK,"StartPoint",je_piece,je_grp,"Puncao com apoio de")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_STP,"StartPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_STPMODE,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Puncao com apoio de","StartPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Puncao com apoio de","StartPoint",ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_SEPCUT,"6.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_CLEARANCE,"0.015",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_I_TYPE,c_radius_rf,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_I_VALUE,"0.4",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_E_TYPE,c_radius_sv,je_dim)
  ok=JE_CreateQuality(je_piece,"Ra1.8_Te8.0_Tkm10","1.8,8.0,10.0",je_q1)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Puncao com apoio de",NULL,ID_QUALITY,je_q1,je_dim)
end sub
sub Sub_4
  ok=JE_Create(WORK,je_piece,je_grp,"Com paradas")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_GEOMETRY,"AGIE.USING_########.###",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_PUNCH,c_die,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_ENTRYMODE,c_entlib,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_HEIGHT,"30.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_POSX,"40.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_POSZ,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_PRIORITY,"3",je_dim)
  ok=JE_CreateStartPoint(WORK,"StartPoint",je_piece,je_grp,"Com paradas")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_STP,"StartPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_STPMODE,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Com paradas","StartPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Com paradas","StartPoint",ID_POSY,"0.0",je_dim)
  ok=JE_CreatePoint("pt1",je_piece,je_grp,"Com paradas")
  ok=JE_AttribObject(POINT,SETATTR,je_piece,je_grp,"Com paradas","pt1",ID_NSENTENCE,"2",je_dim)
  ok=JE_AttribObject(POINT,SETATTR,je_piece,je_grp,"Com paradas","pt1",ID_PERSENTENCE,"1.00",je_dim)
  ok=JE_CreatePoint("pt2",je_piece,je_grp,"Com paradas")
  ok=JE_AttribObject(POINT,SETATTR,je_piece,je_grp,"Com paradas","pt2",ID_NSENTENCE,"3",je_dim)
  ok=JE_AttribObject(POINT,SETATTR,je_piece,je_grp,"Com paradas","pt2",ID_PERSENTENCE,"0.30",je_dim)
  ok=JE_CreateSector("sec1",je_piece,je_grp,"Com paradas")
  ok=JE_AttribObject(SECTOR,SETATTR,je_piece,je_grp,"Com paradas","sec1",ID_SECT_TYPE,c_sector_asw,je_dim)
  ok=JE_AttribObject(SECTOR,SETATTR,je_piece,je_grp,"Com paradas","sec1",ID_SECT_PS,"pt1",je_dim)
  ok=JE_AttribObject(SECTOR,SETATTR,je_piece,je_grp,"Com paradas","sec1",ID_SECT_PF,"pt2",je_dim)
  ok=JE_CreatePoint("pt3",je_piece,je_grp,"Com paradas")
  ok=JE_AttribObject(POINT,SETATTR,je_piece,je_grp,"Com paradas","pt3",ID_NSENTENCE,"4",je_dim)
  ok=JE_AttribObject(POINT,SETATTR,je_piece,je_grp,"Com paradas","pt3",ID_PERSENTENCE,"1.00",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_SEPCUT,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_CLEARANCE,"0.015",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_I_TYPE,c_radius_rf,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_I_VALUE,"0.4",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_E_TYPE,c_radius_sv,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Com paradas","StartPoint",ID_STP_F1,"1",je_dim)
  ok=JE_CreateQuality(je_piece,"Ra2.8_Te12.0_Tkm15","2.8,12.0,15.0",je_q1)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,je_grp,"Com paradas",NULL,ID_QUALITY,je_q1,je_dim)
end sub
sub Sub_5
  ok=JE_Create(GROUP,je_piece,"grupo_Cavidade",NULL)
  ok=JE_AttribObject(GROUP,SETATTR,je_piece,"grupo_Cavidade",NULL,NULL,ID_SORTOF,c_pocketing,je_dim)
  ok=JE_AttribObject(GROUP,SETATTR,je_piece,"grupo_Cavidade",NULL,NULL,ID_HEIGHT,"12.0",je_dim)
  ok=JE_AttribObject(GROUP,SETATTR,je_piece,"grupo_Cavidade",NULL,NULL,ID_PRIORITY,"4",je_dim)
  ok=JE_Create(WORK,je_piece,"grupo_Cavidade","Cavidade")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_GEOMETRY,"AGIE.USING_########.###",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_POSX,"60.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_POSZ,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_SORTOF,c_pocketing1,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_ENTRYMODE,c_entlib,je_dim)
  ok=JE_CreateStartPoint(WORK,"StartPoint",je_piece,"grupo_Cavidade","Cavidade")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_STPENTRY,"StartPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_STPOPEN,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,"grupo_Cavidade","Cavidade","StartPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,"grupo_Cavidade","Cavidade","StartPoint",ID_POSY,"0.0",je_dim)
  ok=JE_CreateStartPoint(WORK,"EndPoint",je_piece,"grupo_Cavidade","Cavidade")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_STPEXIT,"EndPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_STPOPEX,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,"grupo_Cavidade","Cavidade","EndPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,"grupo_Cavidade","Cavidade","EndPoint",ID_POSY,"1.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_SEPCUT,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_I_TYPE,c_radius_rf,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_I_VALUE,"0.4",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_E_TYPE,c_radius_sv,je_dim)
  ok=JE_CreateQuality(je_piece,"Ra1.8_Te8.0_Tkm10","1.8,8.0,10.0",je_q1)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade",NULL,ID_QUALITY,je_q1,je_dim)
  ok=JE_Create(WORK,je_piece,"grupo_Cavidade","Cavidade/Perfil")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_GEOMETRY,"AGIE.USING_########.###",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_POSX,"60.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_POSY,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_POSZ,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_SORTOF,c_pocketing2,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_ENTRYMODE,c_entlib,je_dim)
  ok=JE_CreateStartPoint(WORK,"StartPoint",je_piece,"grupo_Cavidade","Cavidade/Perfil")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_STPENTRY,"StartPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_STPOPEN,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil","StartPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil","StartPoint",ID_POSY,"1.0",je_dim)
  ok=JE_CreateStartPoint(WORK,"EndPoint",je_piece,"grupo_Cavidade","Cavidade/Perfil")
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_STPEXIT,"EndPoint",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_STPOPEX,c_work,je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil","EndPoint",ID_POSX,"0.0",je_dim)
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil","EndPoint",ID_POSY,"1.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_SEPCUT,"0.0",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_CLEARANCE,"0.015",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_I_TYPE,c_radius_rf,je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_I_VALUE,"0.4",je_dim)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_E_TYPE,c_radius_sv,je_dim)
  ok=JE_CreateQuality(je_piece,"Ra1.8_Te8.0_Tkm10","1.8,8.0,10.0",je_q1)
  ok=JE_AttribObject(WORK,SETATTR,je_piece,"grupo_Cavidade","Cavidade/Perfil",NULL,ID_QUALITY,je_q1,je_dim)
end sub
sub main
ok=JE_Initiate
if (ok=0) then
  '--------------------
  'Trabalhos
  '--------------------
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_HEIGHT,"30.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_NOMEOBJ,"????????.???",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_MATERIAL,"CU",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_THREAD,"Brass 0.25",je_dim)
  '--------------------
  'Subrotinas
  '--------------------
  Sub_1
  Sub_2
  Sub_3
  ok=JE_AttribObject(STARTPOINT,SETATTR,je_piece,je_grp,"Puncao com apoio de","StartPoint",ID_STP_F1,"1",je_dim)
  Sub_4
  Sub_5
  '--------------------
  'FINAL
  '--------------------
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_POSPOSX,"-10.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_POSPOSY,"-8.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_DIML,"77.0",je_dim)
  ok=JE_AttribObject(PIECE,SETATTR,je_piece,je_grp,NULL,NULL,ID_DIMB,"22.0",je_dim)
  ok=JE_GenerateCuts(PIECE,je_piece,je_grp,NULL,ASDELETE,NULL)
  ok=JE_GenerateCuts(PIECE,je_piece,je_grp,NULL,ASAGIE,NULL)
  ok=JE_AttribObject(ASCH,SETATTR,je_piece,je_grp,"Com paradas","1",ID_EVTACT,"SEFA+8014+;+",je_dim)
  ok=JE_ClosePiece(je_piece)
else
  stop
  end if
end sub

@ISO
(Gola reta)
N00001 G00 X5.0 Y0.0 Z-5.0 ;
N00002 G01 Y5.0 ;
N00003 G01 X-5.0 Y0.0 ;
N00004 G01 X5.0 ;
N00005 M02 ;

@ISO
(Gola conica)
N00001 G00 X5.0 Y0.0 Z0.0 ;
N00002 G01 Y5.0 ;
N00003 G01 X-5.0 Y0.0 ;
N00004 G01 X5.0 ;
N00005 M02 ;

@ISO
(Puncao com apoio de dois passes)
N00001 G00 X0.0 Y3.0 Z-30.0 ;
N00002 G01 Y9.0 ;
N00003 G02 X6.0 I3.0 ;
N00004 G01 Y3.0 ;
N00005 G01 X0.0 ;
N00006 M02 ;

@ISO
(Com paradas)
N00001 G00 X5.0 Y0.0 Z-30.0 ;
N00002 G01 Y5.0 ;
N00003 G01 X-5.0 ;
N00004 G01 Y0.0 ;
N00005 G01 X5.0 ;
N00006 M02 ;

@ISO
(Cavidade)
N00001 G00 X0.0 Y0.0 Z-30.0 ;
N00002 G01 X1.0 ;
N00003 G01 Y1.0 ;
N00004 G01 X0.0 ;
N00005 M02 ;

@ISO
(Cavidade/Perfil)
N00001 G00 X0.0 Y2.0 Z-30.0 ;
N00002 G03 Y-2.0 J-2.0 ;
N00003 G03 Y2.0 J2.0 ;
N00004 M02 ;

