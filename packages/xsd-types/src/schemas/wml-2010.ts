/*
 * Describes the Word 2010 additions, prefix "w14": check box controls, conflict marks, and the
 * colours, fills, lines and light of text effects. Small value types at the end serve the types
 * above them. The conflict marks reuse w:CT_TrackChange and w:CT_Markup, so they keep the
 * attributes of ordinary revisions.
 */
import { table } from "../types/table.ts";

// "+" takes over another type's content: CT_GradientStop is a CT_Color, so one srgbClr or
// schemeClr, plus a required pos. CT_GradientFillProperties puts gsLst at 0 and then either lin or
// path at 1, never both. Under "0*" the $colorTransform children can repeat in any order, so a
// colour may hold lumMod and lumOff together.
table(
  "w14",
  "qualified",
  `
$root                        docId>CT_LongHexNumber conflictMode,discardImageEditingData>CT_OnOff
                             defaultImageDpi>CT_DefaultImageDpi
                             customXmlConflictInsRangeStart,customXmlConflictDelRangeStart>w:CT_TrackChange
                             customXmlConflictInsRangeEnd,customXmlConflictDelRangeEnd>w:CT_Markup
                             entityPicker>w:CT_Empty checkbox>CT_SdtCheckbox styleSet>CT_StyleSet

# Check boxes.
CT_SdtCheckbox               0.. checked>CT_OnOff checkedState,uncheckedState>CT_SdtCheckboxSymbol
CT_SdtCheckboxSymbol         @ font>rawString val

# Colours and fills of text effects.
CT_Color                     0 srgbClr>CT_SRgbColor schemeClr>CT_SchemeColor
CT_SRgbColor                 0* $colorTransform ; @ val!
CT_SchemeColor               0* $colorTransform ; @ val!
$colorTransform              tint,shade,alpha>CT_PositiveFixedPercentage hueMod>CT_PositivePercentage
                             sat,satOff,satMod,lum,lumOff,lumMod>CT_Percentage
CT_SolidColorFillProperties  +CT_Color
CT_GradientFillProperties    0 gsLst>CT_GradientStopList ; 1 lin>CT_LinearShadeProperties path>CT_PathShadeProperties
CT_GradientStopList          0* gs!>CT_GradientStop
CT_GradientStop              +CT_Color ; @ pos!>fracPrth
CT_LinearShadeProperties     @ ang>number scaled
CT_PathShadeProperties       0 fillToRect>CT_RelativeRect ; @ path
CT_RelativeRect              @ l,t,r,b>fracPrth

# Lines, light and depth.
CT_PresetLineDashProperties  @ val
CT_LineJoinMiterProperties   @ lim>fracPrth
CT_Camera                    @ prst!
CT_LightRig                  0 rot>CT_SphereCoords ; @ rig! dir!
CT_SphereCoords              @ lat!,lon!,rev!>number
CT_Bevel                     @ w,h>coordPx prst

# Values.
CT_LongHexNumber             @ val!
CT_OnOff                     @ val
CT_Percentage                @ val!>fracPrth
CT_PositivePercentage        @ val!>fracPrth
CT_PositiveFixedPercentage   @ val!>fracPrth
CT_StyleSet                  @ id!>number val
CT_DefaultImageDpi           @ val!>number
`,
);
