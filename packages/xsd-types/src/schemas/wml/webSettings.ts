/*
 * Types the web settings of a document, including its frames and the blocks of a web page.
 * CT_Frameset can contain framesets, and CT_Div leads through divsChild back to CT_Divs, so both
 * form trees of any depth.
 */
import { table } from "../../types/table.ts";

// frameset and frame share position 4, after sz, framesetSplitbar, frameLayout and title at 0 to
// 3. Both go into the one children array, so framesets and frames can alternate. A div needs its
// id and all four margins.
table(
  "w",
  "qualified",
  `
CT_WebSettings         0.. frameset>CT_Frameset divs>CT_Divs encoding>CT_String optimizeForBrowser>CT_OptimizeForBrowser
                       relyOnVML,allowPNG,doNotRelyOnCSS,doNotSaveAsSingleFile,doNotOrganizeInFolder>CT_OnOff
                       doNotUseLongFileNames>CT_OnOff pixelsPerInch>CT_DecimalNumber targetScreenSz>CT_TargetScreenSz
                       saveSmartTagsAsXml>CT_OnOff
CT_OptimizeForBrowser  @ val>boolean target>rawString
CT_TargetScreenSz      @ val!

# Frames.
CT_Frameset            0.. sz>CT_String framesetSplitbar>CT_FramesetSplitbar frameLayout>CT_FrameLayout title>CT_String
                       ; 4* frameset>CT_Frameset frame>CT_Frame
CT_FramesetSplitbar    0.. w>CT_TwipsMeasure color>CT_Color noBorder,flatBorders>CT_OnOff
CT_FrameLayout         @ val!
CT_Frame               0.. sz,name,title>CT_String longDesc,sourceFileName>CT_Rel marW,marH>CT_PixelsMeasure
                       scrollbar>CT_FrameScrollbar noResizeAllowed,linkedToFile>CT_OnOff
CT_FrameScrollbar      @ val!

# Blocks of a web page.
CT_Divs                0* div!>CT_Div
CT_Div                 0.. blockQuote,bodyDiv>CT_OnOff marLeft!,marRight!,marTop!,marBottom!>CT_SignedTwipsMeasure
                       divBdr>CT_DivBdr divsChild*>CT_Divs ; @ id!>number
CT_DivBdr              0.. top,left,bottom,right>CT_Border
`,
);
