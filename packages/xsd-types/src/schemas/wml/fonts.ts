/*
 * Describes the font table: each font's name, its traits and its embedded forms.
 */
import { table } from "../../types/table.ts";

// "0.." fixes the order, with sig at 6 and the four embedded forms at 7 to 10, each needing an
// r:id.
table(
  "w",
  "qualified",
  `
CT_FontsList   0* font>CT_Font
CT_Font        0.. altName>CT_String panose1>CT_Panose charset>CT_Charset family>CT_FontFamily notTrueType>CT_OnOff
               pitch>CT_Pitch sig>CT_FontSig embedRegular,embedBold,embedItalic,embedBoldItalic>CT_FontRel
               ; @ name!>rawString
CT_Panose      @ val!
CT_Charset     @ val characterSet>rawString
CT_FontFamily  @ val!
CT_Pitch       @ val!
CT_FontSig     @ usb0! usb1! usb2! usb3! csb0! csb1!
CT_FontRel     @ r:id! fontKey subsetted>boolean
`,
);
