/*
 * Defines visual effects for the a prefix in two forms, offered as alternatives by $effects. An
 * effectLst is a flat list of well-known effects, while an effectDag is a container that can hold
 * any member of $effect, further containers included. Colour-bearing effects take their child from
 * $color and fill-based ones from $fill, so this table depends on groups declared by the colour
 * and fill tables under the same prefix.
 */
import { table } from "../../types/table.ts";

// CT_EffectList is ordered and takes each effect once: blur is 0, fillOverlay 1, glow 2, and so on
// to softEdge at 7. CT_EffectContainer uses 0* instead, so its children may come in any order and
// repeat. A new effect that should work in both places needs an entry in both.
// CT_AlphaModulateEffect and CT_BlendEffect require a nested cont, which leads back to the
// container and makes the types recursive. Angles such as dir, kx and ky are plain numbers, unlike
// the fracPrth and coordPx amounts beside them.
table(
  "a",
  "plain",
  `
$effects  effectLst>CT_EffectList effectDag>CT_EffectContainer
$effect   cont>CT_EffectContainer effect>CT_EffectReference alphaBiLevel>CT_AlphaBiLevelEffect
          alphaCeiling>CT_AlphaCeilingEffect alphaFloor>CT_AlphaFloorEffect alphaInv>CT_AlphaInverseEffect
          alphaMod>CT_AlphaModulateEffect alphaModFix>CT_AlphaModulateFixedEffect alphaOutset>CT_AlphaOutsetEffect
          alphaRepl>CT_AlphaReplaceEffect biLevel>CT_BiLevelEffect blend>CT_BlendEffect blur>CT_BlurEffect
          clrChange>CT_ColorChangeEffect clrRepl>CT_ColorReplaceEffect duotone>CT_DuotoneEffect fill>CT_FillEffect
          fillOverlay>CT_FillOverlayEffect glow>CT_GlowEffect grayscl>CT_GrayscaleEffect hsl>CT_HSLEffect
          innerShdw>CT_InnerShadowEffect lum>CT_LuminanceEffect outerShdw>CT_OuterShadowEffect
          prstShdw>CT_PresetShadowEffect reflection>CT_ReflectionEffect relOff>CT_RelativeOffsetEffect
          softEdge>CT_SoftEdgesEffect tint>CT_TintEffect xfrm>CT_TransformEffect

# Effects.
CT_AlphaBiLevelEffect        @ thresh!>fracPrth
CT_AlphaCeilingEffect
CT_AlphaFloorEffect
CT_AlphaInverseEffect        0 $color
CT_AlphaModulateFixedEffect  @ amt>fracPrth
CT_AlphaOutsetEffect         @ rad>coordPx
CT_AlphaReplaceEffect        @ a!>fracPrth
CT_BiLevelEffect             @ thresh!>fracPrth
CT_BlurEffect                @ rad>coordPx grow>boolean
CT_ColorChangeEffect         0.. clrFrom!,clrTo!>CT_Color ; @ useA>boolean
CT_ColorReplaceEffect        0 $color
CT_DuotoneEffect             0* $color
CT_GlowEffect                0 $color ; @ rad>coordPx
CT_GrayscaleEffect
CT_HSLEffect                 @ hue>number sat,lum>fracPrth
CT_InnerShadowEffect         0 $color ; @ blurRad,dist>coordPx dir>number
CT_LuminanceEffect           @ bright,contrast>fracPrth
CT_OuterShadowEffect         0 $color ; @ blurRad,dist>coordPx dir,kx,ky>number sx,sy>fracPrth algn rotWithShape>boolean
CT_PresetShadowEffect        0 $color ; @ prst! dist>coordPx dir>number
CT_ReflectionEffect          @ blurRad,dist>coordPx stA,stPos,endA,endPos,sx,sy>fracPrth dir,fadeDir,kx,ky>number algn
                             rotWithShape>boolean
CT_RelativeOffsetEffect      @ tx,ty>fracPrth
CT_SoftEdgesEffect           @ rad!>coordPx
CT_TintEffect                @ hue>number amt>fracPrth
CT_TransformEffect           @ sx,sy>fracPrth kx,ky>number tx,ty>coordPx
CT_FillEffect                0 $fill
CT_FillOverlayEffect         0 $fill ; @ blend!
CT_EffectReference           @ ref!
CT_EffectContainer           0* $effect ; @ type name
CT_AlphaModulateEffect       0 cont!>CT_EffectContainer
CT_BlendEffect               0 cont!>CT_EffectContainer ; @ blend!
CT_EffectList                0.. blur>CT_BlurEffect fillOverlay>CT_FillOverlayEffect glow>CT_GlowEffect
                             innerShdw>CT_InnerShadowEffect outerShdw>CT_OuterShadowEffect
                             prstShdw>CT_PresetShadowEffect reflection>CT_ReflectionEffect softEdge>CT_SoftEdgesEffect
CT_EffectProperties          0 $effects
`,
);
