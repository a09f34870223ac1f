wpt	Cone_editado	60.000	0.000	1.000
