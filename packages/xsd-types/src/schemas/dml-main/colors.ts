/*
 * Defines the colour elements of the a prefix and the transforms that adjust them. Other tables
 * pull in $color to offer a choice of colour models, and each model takes $colorTransform
 * children.
 */
import { table } from "../../types/table.ts";

// Transforms are 0* because they may repeat and their order counts: each works on the result of
// the one before. CT_Color holds a single colour, CT_ColorMRU a list. Rows with a bare name, such
// as CT_InverseTransform, have no content; the element's presence says it all.
table(
  "a",
  "plain",
  `
$color           scrgbClr>CT_ScRgbColor srgbClr>CT_SRgbColor hslClr>CT_HslColor sysClr>CT_SystemColor
                 schemeClr>CT_SchemeColor prstClr>CT_PresetColor
$colorTransform  tint,shade>CT_PositiveFixedPercentage comp>CT_ComplementTransform inv>CT_InverseTransform
                 gray>CT_GrayscaleTransform alpha>CT_PositiveFixedPercentage alphaOff>CT_FixedPercentage
                 alphaMod>CT_PositivePercentage hue>CT_PositiveFixedAngle hueOff>CT_Angle hueMod>CT_PositivePercentage
                 sat,satOff,satMod,lum,lumOff,lumMod,red,redOff,redMod,green,greenOff,greenMod>CT_Percentage
                 blue,blueOff,blueMod>CT_Percentage gamma>CT_GammaTransform invGamma>CT_InverseGammaTransform

# Colours and colour transforms.
CT_ScRgbColor             0* $colorTransform ; @ r!,g!,b!>fracPrth
CT_SRgbColor              0* $colorTransform ; @ val!
CT_HslColor               0* $colorTransform ; @ hue!>number sat!,lum!>fracPrth
CT_SystemColor            0* $colorTransform ; @ val! lastClr
CT_SchemeColor            0* $colorTransform ; @ val!
CT_PresetColor            0* $colorTransform ; @ val!
CT_Color                  0 $color
CT_ColorMRU               0* $color
CT_ComplementTransform
CT_InverseTransform
CT_GrayscaleTransform
CT_GammaTransform
CT_InverseGammaTransform
`,
);
