/*
 * Describes list numbering in two steps: a CT_Num names an abstract definition by abstractNumId,
 * and the CT_AbstractNum with that id holds the levels. CT_NumLvl overrides a level for one
 * CT_Num.
 */
import { table } from "../../types/table.ts";

// Positions put all abstractNum elements before the first num. An override can give a new start, a
// whole CT_Lvl, or both. Lengths typed twipPx are converted, so a legacyIndent of 360 is held as
// 24.
table(
  "w",
  "qualified",
  `
CT_Numbering       0.. numPicBullet*>CT_NumPicBullet abstractNum*>CT_AbstractNum num*>CT_Num
                   numIdMacAtCleanup>CT_DecimalNumber
CT_NumPicBullet    0 pict>CT_Picture drawing>CT_Drawing ; @ numPicBulletId!>number
CT_AbstractNum     0.. nsid>CT_LongHexNumber multiLevelType>CT_MultiLevelType tmpl>CT_LongHexNumber
                   name,styleLink,numStyleLink>CT_String lvl*>CT_Lvl ; @ abstractNumId!>number
CT_MultiLevelType  @ val!
CT_Num             0.. abstractNumId!>CT_DecimalNumber lvlOverride*>CT_NumLvl ; @ numId!>number
CT_NumLvl          0.. startOverride>CT_DecimalNumber lvl>CT_Lvl ; @ ilvl!>number

# Levels.
CT_Lvl             0.. start>CT_DecimalNumber numFmt>CT_NumFmt lvlRestart>CT_DecimalNumber pStyle>CT_String
                   isLgl>CT_OnOff suff>CT_LevelSuffix lvlText>CT_LevelText lvlPicBulletId>CT_DecimalNumber
                   legacy>CT_LvlLegacy lvlJc>CT_Jc pPr>CT_PPrGeneral rPr>CT_RPr ; @ ilvl!>number tplc tentative>boolean
CT_LevelSuffix     @ val!
CT_LevelText       @ val>rawString null>boolean
CT_LvlLegacy       @ legacy>boolean legacySpace,legacyIndent>twipPx
`,
);
