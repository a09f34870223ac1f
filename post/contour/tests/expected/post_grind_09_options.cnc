BEGIN test.TAB
#STRUCTBEGIN
NAME = Sts
  TYPE = N
  WIDTH = 1
  DEC = 0
    DIA-ENGLISH = Concluido: 0=Nao 1=Sim
NAME = SobMetal
  TYPE = N
  WIDTH = 8
  DEC = 3
    DIA-ENGLISH = Sobre Metal por Lado
NAME = Correcao
  TYPE = N
  WIDTH = 8
  DEC = 3
    DIA-ENGLISH = Correcao por Lado
NAME = Z1
  TYPE = N
  WIDTH = 6
  DEC = 2
    DIA-ENGLISH = Inicio do Contorno eixo Z
NAME = Z2
  TYPE = N
  WIDTH = 6
  DEC = 2
    DIA-ENGLISH = Final do Contorno eixo Z
NAME = Tipo
  TYPE = N
  WIDTH = 1
  DEC = 0
    DIA-ENGLISH = Contorno: 0=Cego 1=Passante
NAME = X
  TYPE = N
  WIDTH = 12
  DEC = 5
    DIA-ENGLISH = Posicao Final em X
NAME = Y
  TYPE = N
  WIDTH = 12
  DEC = 5
    DIA-ENGLISH = Posicao Final em Y
NAME = CX
  TYPE = N
  WIDTH = 12
  DEC = 5
    DIA-ENGLISH = Centro do Raio Eixo X
NAME = CY
  TYPE = N
  WIDTH = 12
  DEC = 5
    DIA-ENGLISH = Centro do Raio Eixo Y
NAME = Raio
  TYPE = N
  WIDTH = 12
  DEC = 5
    DIA-ENGLISH = Raio >0(+)=CCW <0(-)=CW
NAME = TipMov
  TYPE = N
  WIDTH = 1
  DEC = 0
    DIA-ENGLISH = 0=Pos 1=Aprox 2=Usinar 3=Afastar
NAME = Blocos
  TYPE = N
  WIDTH = 4
  DEC = 0
    DIA-ENGLISH = Numero de blocos do programa
#STRUCTEND
NR      Sts SobMetal Correcao Z1     Z2     Tipo X           Y           CX          CY          Raio        TipMov Blocos
0       0   0.05     0        0      20     1    2           0                                   0           0      30    
1                                                8           -2                                  0           1      
2                                                10          0           8           0           2           2      
3                                                10          3                                   0           2      
4                                                7           6           7           3           3           2      
5                                                -4          6                                   0           2      
6                                                -4          -6          -4          0           6           2      
7                                                7           -6                                  0           2      
8                                                10          -3          7           -3          3           2      
9                                                10          0                                   0           2      
10                                               8           2           8           0           2           2      
11                                               2           0                                   0           3      
12                                               8           -2                                  0           1      
13                                               10          0           8           0           2           2      
14                                               10          3                                   0           2      
15                                               7           6           7           3           3           2      
16                                               -4          6                                   0           2      
17                                               -4          -6          -4          0           6           2      
18                                               7           -6                                  0           2      
19                                               10          -3          7           -3          3           2      
20                                               10          0                                   0           2      
21                                               8           2           8           0           2           2      
22                                               2           0                                   0           3      
23      L 30          -15         
24                                               40          -10                                 0           1      
25                                               40          0.5                                 0           2      
26                                               44          4.5         44          0.5         -4          2      
27                                               50.125      4.5                                 0           2      
28                                               53.125      5.5         50.125      9.5         5           2      
29                                               61.125      11.5                                0           2      
30                                               65.125      14.5                                0           3      
[END]
