"""Makes basic.woff2: the letters of plain English from the whole face, at less than half its size.

pip install fonttools brotli; python components/font/make.py
"""

from fontTools.subset import Options, Subsetter, load_font, save_font

face = "node_modules/@fontsource-variable/instrument-sans/files/instrument-sans-latin-wdth-normal.woff2"
letters = [*range(0x20, 0x7F), *map(ord, "\u00a0°·×\u2009–—‘’“”•…−")]

options = Options(flavor="woff2", hinting=False, name_IDs=[0, 1, 2, 13, 14])
options.layout_features += ["tnum"]
font = load_font(face, options)
subsetter = Subsetter(options)
subsetter.populate(unicodes=letters)
subsetter.subset(font)

# One kerning for all weights and widths: the differences take as much room as the letters.
for lookup in font["GPOS"].table.LookupList.Lookup:
    for table in (getattr(one, "ExtSubTable", one) for one in lookup.SubTable):
        pairs = [pair for rows in getattr(table, "PairSet", []) for pair in rows.PairValueRecord]
        pairs += [pair for row in getattr(table, "Class1Record", []) for pair in row.Class2Record]
        for value in [one for pair in pairs for one in (pair.Value1, pair.Value2) if one]:
            for key in [key for key in vars(value) if key.endswith("Device")]:
                delattr(value, key)
        table.ValueFormat1 &= 0x0F
        table.ValueFormat2 &= 0x0F
font["GDEF"].table.VarStore = None
font["GDEF"].table.Version = 0x00010002

save_font(font, "components/font/basic.woff2", options)
