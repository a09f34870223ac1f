H000=0.
H001=0.
H002=0.
H003=0.
H004=0.
H005=0.
H006=0.
( TEST )
( PART.KVR )
( 26/12/26 10:20:30 )
( GUIAS A 40 MM )
(----------------------------------------------)
( Guia Inferior = Guia Inferior + 0.000mm )
( Guia Superior = Guia Superior - 0.000mm )
( Altura da Peça = 40.000mm )
(----------------------------------------------)
G90 
G54 G92 X0. Y0. U0. V0. 
( QUADRADO COM CANTOS )
G61 
G01 X0. Y0. : G01 X0.5 Y0. 
( PASSAR O FIO )
M00 
T84 T86 
E0020 
G41 H000 
G01 X10. Y0. : G01 X10. Y0. 
E0021 
G41 H001 
G01 X10. Y8. : G01 X10. Y7. 
G03 X8. Y10. I-2. J0. : G03 X7. Y10. I-3. J0. ; G04 X0.25 
M00 
G01 X-8. Y10. : G03 X-8. Y10. I-7.5 J-7.5 
G03 X-10. Y8. I0. J-2. : G01 X-10. Y8. 
G03 X-10. Y0. I0. J-4. : G02 X-10. Y0. I0. J-4. 
G01 X10. Y0. : G01 X9. Y0. 
( CORTAR O FIO )
M00 
G40 
G00 X0. Y0. : G00 X0.5 Y0. 
G01 X0. Y0. : G01 X0. Y0. 
G60 
T85 T87 
G00 X60. Y0. 
M00 
( CONE EDITADO )
G61 
T84 T86 
E0022 
G42 H000 
G01 X50. Y0. : G01 X50.5 Y0. 
G42 H002 
G02 X30. Y0. I-10. J0. : G02 X29.5 Y0. I-10.5 J0. 
G02 X50. Y0. I10. J0. : G02 X50.5 Y0. I10.5 J0. 
G40 H000 
G01 X60. Y0. : G01 X60. Y0. 
( CORTAR O FIO )
M00 
M00 
G60 
T85 T87 
M02 
