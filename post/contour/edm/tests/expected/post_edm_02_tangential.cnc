%(TEST)
G90 G17 G71 
G92 X-5. Y-5. 
G0 G40 X0. Y0. 
( RASGO <A;B> )
G32 
G2 G41 X2. Y2. I2. J0. 
G1 X6. D1 
G46 
G4 X0.25 
Y5.5 
M1 
G0 G40 X10. Y2. 
( RANHURA RETA )
G32 
G1 G42 X12. D2 
G46 
X15.063 
G40 X17. 
(Parada do Programa)
M0 
G0 X20. Y2. 
( CANTO )
G32 
G1 G41 X22. D1 
G46 
Y4. 
G0 G40 X20. 
X20.05 Y2. 
( VIZINHO )
G32 
G1 Y-1. 
M2 
