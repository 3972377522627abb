/*
 * Declares the theme under the prefix a: its colour, font and format schemes, the defaults for new
 * objects, and the colour mappings. The way in is the theme root in values.ts, which leads to
 * CT_OfficeStyleSheet and through themeElements to the three schemes. CT_BaseStylesOverride holds
 * the same three in the same order, but each may be absent.
 */
import { table } from "../../types/table.ts";

// CT_ColorScheme needs its twelve colours in the written order: dk1 is at 0, accent1 at 4,
// folHlink at 11, and $extLst follows at 12. CT_ColorMapping names its twelve slots as required
// attributes instead, so order plays no part there. The style lists use 0*, which lets different
// kinds of $fill follow one another in one list.
table(
  "a",
  "plain",
  `
# Theme.
CT_OfficeStyleSheet         0.. themeElements!>CT_BaseStyles objectDefaults>CT_ObjectStyleDefaults
                            extraClrSchemeLst>CT_ColorSchemeList custClrLst>CT_CustomColorList $extLst ; @ name
CT_BaseStyles               0.. clrScheme!>CT_ColorScheme fontScheme!>CT_FontScheme fmtScheme!>CT_StyleMatrix $extLst
CT_BaseStylesOverride       0.. clrScheme>CT_ColorScheme fontScheme>CT_FontScheme fmtScheme>CT_StyleMatrix
CT_ColorScheme              0.. dk1!,lt1!,dk2!,lt2!,accent1!,accent2!,accent3!,accent4!,accent5!,accent6!>CT_Color
                            hlink!,folHlink!>CT_Color $extLst ; @ name!
CT_CustomColor              0 $color ; @ name
CT_CustomColorList          0* custClr>CT_CustomColor
CT_ColorSchemeAndMapping    0.. clrScheme!>CT_ColorScheme clrMap>CT_ColorMapping
CT_ColorSchemeList          0* extraClrScheme>CT_ColorSchemeAndMapping
CT_ColorMapping             0 $extLst
                            ; @ bg1! tx1! bg2! tx2! accent1! accent2! accent3! accent4! accent5! accent6! hlink!
                            folHlink!
CT_ColorMappingOverride     0 masterClrMapping>CT_EmptyElement overrideClrMapping>CT_ColorMapping
CT_FontScheme               0.. majorFont!,minorFont!>CT_FontCollection $extLst ; @ name!
CT_FontCollection           0.. latin!,ea!,cs!>CT_TextFont font*>CT_SupplementalFont $extLst
CT_SupplementalFont         @ script! typeface!
CT_StyleMatrix              0.. fillStyleLst!>CT_FillStyleList lnStyleLst!>CT_LineStyleList
                            effectStyleLst!>CT_EffectStyleList bgFillStyleLst!>CT_BackgroundFillStyleList ; @ name
CT_FillStyleList            0* $fill
CT_LineStyleList            0* ln!>CT_LineProperties
CT_EffectStyleList          0* effectStyle!>CT_EffectStyleItem
CT_BackgroundFillStyleList  0* $fill
CT_EffectStyleItem          0 $effects ; 1.. scene3d>CT_Scene3D sp3d>CT_Shape3D
CT_ObjectStyleDefaults      0.. spDef,lnDef,txDef>CT_DefaultShapeDefinition $extLst
CT_DefaultShapeDefinition   0.. spPr!>CT_ShapeProperties bodyPr!>CT_TextBodyProperties lstStyle!>CT_TextListStyle
                            style>CT_ShapeStyle $extLst
`,
);
