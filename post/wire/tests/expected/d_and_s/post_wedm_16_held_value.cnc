G21 
G90 
G92 x1. y2. 
M00 
G91 G00 Z4. 
G90 
G40 X0. Y0. 
G91 Z-4. 
G90 
G92 x0. y0. 
M00 
D0.155 
G01 G41 X5. 
Y4. 
M01 
D0. 
Y6. 
D0.155 
Y9. 
G40 X0. 
M00 
G00 X20. Y0. 
G92 x20. y0. 
M00 
D0.14 
G01 G41 X22. 
Y2. 
G40 X20. Y0. 
M00 
M01 
M30 
