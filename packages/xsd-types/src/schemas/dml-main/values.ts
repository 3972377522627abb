/*
 * Declares the basics that the other tables of prefix a build on: root elements, the $extLst
 * shorthand, measures, points, transforms, media references and extension lists. Changing the
 * $extLst row changes every row of this prefix that uses it, in text.ts and theme.ts too.
 */
import { table } from "../../types/table.ts";

// A comma list shares the mark and type after it, so x!,y!>coordPx stands for two attributes of
// one type. CT_GroupTransform2D reuses the point and size types for the child space, with chOff at
// 2 and chExt at 3 after off and ext.
table(
  "a",
  "plain",
  `
$root    videoFile>CT_VideoFile graphic>CT_GraphicalObject blip>CT_Blip theme>CT_OfficeStyleSheet
         themeOverride>CT_BaseStylesOverride themeManager>CT_EmptyElement tbl>CT_Table tblStyleLst>CT_TableStyleList
$extLst  extLst>CT_OfficeArtExtensionList

# Basic values, points and transforms.
CT_Angle                    @ val!>number
CT_PositiveFixedAngle       @ val!>number
CT_Percentage               @ val!>fracPrth
CT_PositivePercentage       @ val!>fracPrth
CT_FixedPercentage          @ val!>fracPrth
CT_PositiveFixedPercentage  @ val!>fracPrth
CT_Ratio                    @ n!,d!>number
CT_Point2D                  @ x!,y!>coordPx
CT_PositiveSize2D           @ cx!,cy!>coordPx
CT_Point3D                  @ x!,y!,z!>coordPx
CT_Vector3D                 @ dx!,dy!,dz!>coordPx
CT_SphereCoords             @ lat!,lon!,rev!>number
CT_RelativeRect             @ l,t,r,b>fracPrth
CT_Scale2D                  0.. sx!,sy!>CT_Ratio
CT_Transform2D              0.. off>CT_Point2D ext>CT_PositiveSize2D ; @ rot>number flipH,flipV>boolean
CT_GroupTransform2D         0.. off>CT_Point2D ext>CT_PositiveSize2D chOff>CT_Point2D chExt>CT_PositiveSize2D
                            ; @ rot>number flipH,flipV>boolean
CT_EmptyElement

# Media references.
CT_AudioFile             0 $extLst ; @ r:link! contentType
CT_VideoFile             0 $extLst ; @ r:link! contentType
CT_QuickTimeFile         0 $extLst ; @ r:link!
CT_AudioCDTime           @ track!,time>number
CT_AudioCD               0.. st!,end!>CT_AudioCDTime $extLst
CT_EmbeddedWAVAudioFile  @ r:embed! name

# Extension lists.
CT_OfficeArtExtension      0* ? ; @ uri!
CT_OfficeArtExtensionList  0* ext>CT_OfficeArtExtension
`,
);
