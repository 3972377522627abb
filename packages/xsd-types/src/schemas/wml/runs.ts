/*
 * Declares, through a table call that runs on import, how runs, their formatting and the marks
 * between their texts are typed. A run holds a single rPr followed by a repeatable mix of $text
 * elements. Run formatting and paragraph mark formatting both draw on $rPr, so a change to that
 * group reaches both. Ruby text holds runs again, which makes the types recursive.
 */
import { table } from "../../types/table.ts";

// The number before some fields is their position: a star keeps them all at that position and lets
// them repeat, two dots count upward. In CT_ParaRPr, ins, del, moveFrom and moveTo take 0 to 3, so
// $rPr starts at 4 and rPrChange stands at 5; one more paragraph mark would shift both. rPrChange
// has a star in CT_RPr but not in CT_ParaRPr, so it lands in the children array of a run's
// formatting and is a single member in that of a paragraph mark.
table(
  "w",
  "qualified",
  `
CT_R                 0 rPr>CT_RPr ; 1* $text ; @ rsidRPr rsidDel rsidR
$text                br>CT_Br t>CT_Text contentPart>CT_Rel delText,instrText,delInstrText>CT_Text
                     noBreakHyphen,softHyphen>CT_Empty dayShort,monthShort,yearShort,dayLong,monthLong,yearLong>CT_Empty
                     annotationRef,footnoteRef,endnoteRef,separator,continuationSeparator>CT_Empty sym>CT_Sym
                     pgNum,cr,tab>CT_Empty object>CT_Object pict>CT_Picture fldChar>CT_FldChar ruby>CT_Ruby
                     footnoteReference,endnoteReference>CT_FtnEdnRef commentReference>CT_Markup drawing>CT_Drawing
                     ptab>CT_PTab lastRenderedPageBreak>CT_Empty

# The formatting of a run and of a paragraph mark. Formatting elements may repeat; in a run, so may the record of
# their change.
CT_RPr               0* $rPr ; 1* rPrChange>CT_RPrChange
CT_ParaRPr           0.. $paragraphMark ; 4* $rPr ; 5 rPrChange>CT_ParaRPrChange
$paragraphMark       ins,del,moveFrom,moveTo>CT_TrackChange
$rPr                 rStyle>CT_String rFonts>CT_Fonts b,bCs,i,iCs,caps,smallCaps,strike,dstrike,outline,shadow>CT_OnOff
                     emboss,imprint>CT_OnOff noProof,snapToGrid,vanish,webHidden>CT_OnOff color>CT_Color
                     spacing>CT_SignedTwipsMeasure w>CT_TextScale kern>CT_HpsMeasure position>CT_SignedHpsMeasure
                     sz,szCs>CT_HpsMeasure highlight>CT_Highlight u>CT_Underline effect>CT_TextEffect bdr>CT_Border
                     shd>CT_Shd fitText>CT_FitText vertAlign>CT_VerticalAlignRun rtl,cs>CT_OnOff em>CT_Em
                     lang>CT_Language eastAsianLayout>CT_EastAsianLayout specVanish,oMath>CT_OnOff
CT_Fonts             @ hint ascii,hAnsi,eastAsia,cs>rawString asciiTheme hAnsiTheme eastAsiaTheme cstheme
CT_TextScale         @ val>number|string
CT_Highlight         @ val!
CT_Underline         @ val color $themeColor
CT_TextEffect        @ val!
CT_FitText           @ val!>twipPx id>number
CT_VerticalAlignRun  @ val!
CT_Em                @ val!
CT_Language          @ val eastAsia bidi
CT_EastAsianLayout   @ id>number combine>boolean combineBrackets vert,vertCompress>boolean

# What stands between the texts of a run.
CT_Br                @ type clear qix:_id
CT_PTab              @ alignment! relativeTo! leader!
CT_Sym               @ font>rawString char qix:_id
CT_FtnEdnRef         @ customMarkFollows>boolean id!>number
CT_FtnEdnSepRef      @ id!>number

# Phonetic guides.
CT_Ruby              0.. rubyPr!>CT_RubyPr rt!,rubyBase!>CT_RubyContent
CT_RubyPr            0.. rubyAlign!>CT_RubyAlign hps!,hpsRaise!,hpsBaseText!>CT_HpsMeasure lid!>CT_Lang dirty>CT_OnOff
CT_RubyContent       0* r>CT_R $inline
CT_RubyAlign         @ val!

# Stretches that run in a direction of their own.
CT_DirContentRun     0* $paragraph ; @ val
CT_BdoContentRun     0* $paragraph ; @ val
`,
);
