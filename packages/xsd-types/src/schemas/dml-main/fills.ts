/*
 * Defines how areas and lines are painted under the a prefix. Shapes, table cells and effects
 * reach the area fills through $fill, and a line takes its paint from $lineFill, which leaves out
 * picture and group fills because a line cannot use them. Picture fills go through CT_Blip, which
 * refers to the image by relationship id and can carry image effects typed by the effects table.
 */
import { table } from "../../types/table.ts";

// Slots mix fixed order with choices. In CT_LineProperties the paint is 0, the dash 1 (preset or
// custom), the join 2 (round, bevel or miter), then headEnd 3, tailEnd 4 and the extension list 5.
// CT_GradientFillProperties likewise puts lin or path at 1, between the stops and tileRect.
// CT_Blip lets its effects repeat in any order at 0 but keeps the extension list after them at 1.
// noFill is an element without content, and differs from having no fill element at all, which
// leaves the fill to be inherited.
table(
  "a",
  "plain",
  `
$fill      noFill>CT_NoFillProperties solidFill>CT_SolidColorFillProperties gradFill>CT_GradientFillProperties
           blipFill>CT_BlipFillProperties pattFill>CT_PatternFillProperties grpFill>CT_GroupFillProperties
$lineFill  noFill>CT_NoFillProperties solidFill>CT_SolidColorFillProperties gradFill>CT_GradientFillProperties
           pattFill>CT_PatternFillProperties

# Fills.
CT_NoFillProperties
CT_SolidColorFillProperties  0 $color
CT_LinearShadeProperties     @ ang>number scaled>boolean
CT_PathShadeProperties       0 fillToRect>CT_RelativeRect ; @ path
CT_GradientStop              0 $color ; @ pos!>fracPrth
CT_GradientStopList          0* gs!>CT_GradientStop
CT_GradientFillProperties    0 gsLst>CT_GradientStopList ; 1 lin>CT_LinearShadeProperties path>CT_PathShadeProperties
                             ; 2 tileRect>CT_RelativeRect ; @ flip rotWithShape>boolean
CT_TileInfoProperties        @ tx,ty>coordPx sx,sy>fracPrth flip algn
CT_StretchInfoProperties     0 fillRect>CT_RelativeRect
CT_Blip                      0* alphaBiLevel>CT_AlphaBiLevelEffect alphaCeiling>CT_AlphaCeilingEffect
                             alphaFloor>CT_AlphaFloorEffect alphaInv>CT_AlphaInverseEffect
                             alphaMod>CT_AlphaModulateEffect alphaModFix>CT_AlphaModulateFixedEffect
                             alphaRepl>CT_AlphaReplaceEffect biLevel>CT_BiLevelEffect blur>CT_BlurEffect
                             clrChange>CT_ColorChangeEffect clrRepl>CT_ColorReplaceEffect duotone>CT_DuotoneEffect
                             fillOverlay>CT_FillOverlayEffect grayscl>CT_GrayscaleEffect hsl>CT_HSLEffect
                             lum>CT_LuminanceEffect tint>CT_TintEffect ; 1 $extLst ; @ r:embed r:link cstate
CT_BlipFillProperties        0.. blip>CT_Blip srcRect>CT_RelativeRect
                             ; 2 tile>CT_TileInfoProperties stretch>CT_StretchInfoProperties
                             ; @ dpi>number rotWithShape>boolean
CT_PatternFillProperties     0.. fgClr,bgClr>CT_Color ; @ prst
CT_GroupFillProperties
CT_FillProperties            0 $fill

# Lines.
CT_LineEndProperties         @ type w len
CT_LineJoinBevel
CT_LineJoinRound
CT_LineJoinMiterProperties   @ lim>fracPrth
CT_PresetLineDashProperties  @ val
CT_DashStop                  @ d!,sp!>fracPrth
CT_DashStopList              0* ds>CT_DashStop
CT_LineProperties            0 $lineFill ; 1 prstDash>CT_PresetLineDashProperties custDash>CT_DashStopList
                             ; 2 round>CT_LineJoinRound bevel>CT_LineJoinBevel miter>CT_LineJoinMiterProperties
                             ; 3.. headEnd,tailEnd>CT_LineEndProperties $extLst ; @ w>coordPx cap cmpd algn
`,
);
