/*
 * Declares, under the prefix a, how DrawingML text is built, from the text body down to the font
 * of a single run. The module exports nothing, so importing it for the effect of its one table
 * call is the whole use of it. A body leads to paragraphs, a paragraph to runs, line breaks and
 * fields, and each of these to the same character properties. The rows lean on other tables of the
 * same prefix: $extLst, for example, gets its meaning in values.ts, and DrawingML shapes elsewhere
 * name CT_TextBody as a:CT_TextBody.
 */
import { table } from "../../types/table.ts";

// The leading numbers are child positions, and 0.. counts on by one for each name. In
// CT_TextParagraphProperties lnSpc, spcBef and spcAft take 0, 1 and 2, so the bullet colour group
// must start at 3; a name added to the first run means raising every later number. Names under one
// number are alternatives with no order between them, such as buNone and buChar at 6. In
// CT_TextParagraph 1* lets r, br and fld repeat and mix between pPr and endParaRPr. In
// CT_TextCharacterProperties 6.. gives latin 6, hlinkClick 10 and rtl 12.
table(
  "a",
  "plain",
  `
# Text body and paragraphs.
CT_TextBody                 0.. bodyPr!>CT_TextBodyProperties lstStyle>CT_TextListStyle p*!>CT_TextParagraph
CT_TextBodyProperties       0 prstTxWarp>CT_PresetTextShape
                            ; 1 noAutofit>CT_TextNoAutofit normAutofit>CT_TextNormalAutofit
                            spAutoFit>CT_TextShapeAutofit ; 2 scene3d>CT_Scene3D ; 3 sp3d>CT_Shape3D flatTx>CT_FlatText
                            ; 4 $extLst
                            ; @ rot,numCol>number
                            spcFirstLastPara,rtlCol,fromWordArt,anchorCtr,forceAA,upright,compatLnSpc>boolean
                            vertOverflow horzOverflow vert wrap anchor lIns,tIns,rIns,bIns,spcCol>coordPx
CT_TextListStyle            0.. defPPr,lvl1pPr,lvl2pPr,lvl3pPr,lvl4pPr,lvl5pPr>CT_TextParagraphProperties
                            lvl6pPr,lvl7pPr,lvl8pPr,lvl9pPr>CT_TextParagraphProperties $extLst
CT_TextNormalAutofit        @ fontScale,lnSpcReduction>fracPrth|string
CT_TextShapeAutofit
CT_TextNoAutofit
CT_TextParagraph            0 pPr>CT_TextParagraphProperties
                            ; 1* r>CT_RegularTextRun br>CT_TextLineBreak fld>CT_TextField
                            ; 2 endParaRPr>CT_TextCharacterProperties
CT_TextParagraphProperties  0.. lnSpc,spcBef,spcAft>CT_TextSpacing
                            ; 3 buClrTx>CT_TextBulletColorFollowText buClr>CT_Color
                            ; 4 buSzTx>CT_TextBulletSizeFollowText buSzPct>CT_TextBulletSizePercent
                            buSzPts>CT_TextBulletSizePoint
                            ; 5 buFontTx>CT_TextBulletTypefaceFollowText buFont>CT_TextFont
                            ; 6 buNone>CT_TextNoBullet buAutoNum>CT_TextAutonumberBullet buChar>CT_TextCharBullet
                            buBlip>CT_TextBlipBullet
                            ; 7.. tabLst>CT_TextTabStopList defRPr>CT_TextCharacterProperties $extLst
                            ; @ marL,marR,indent,defTabSz>coordPx lvl>number algn fontAlgn
                            rtl,eaLnBrk,latinLnBrk,hangingPunct>boolean
CT_TextSpacing              0 spcPct>CT_TextSpacingPercent spcPts>CT_TextSpacingPoint
CT_TextSpacingPercent       @ val!>fracPrth|string
CT_TextSpacingPoint         @ val!>number
CT_TextTabStop              @ pos>coordPx algn
CT_TextTabStopList          0* tab>CT_TextTabStop

# Bullets.
CT_TextBulletColorFollowText
CT_TextBulletSizeFollowText
CT_TextBulletSizePercent         @ val!
CT_TextBulletSizePoint           @ val!>number
CT_TextBulletTypefaceFollowText
CT_TextAutonumberBullet          @ type! startAt>number
CT_TextCharBullet                @ char!
CT_TextBlipBullet                0 blip!>CT_Blip
CT_TextNoBullet

# Runs and character properties.
CT_RegularTextRun                 0.. rPr>CT_TextCharacterProperties t!>=string
CT_TextLineBreak                  0 rPr>CT_TextCharacterProperties
CT_TextField                      0.. rPr>CT_TextCharacterProperties pPr>CT_TextParagraphProperties t>=string
                                  ; @ id! type
CT_TextCharacterProperties        0 ln>CT_LineProperties ; 1 $fill ; 2 $effects ; 3 highlight>CT_Color
                                  ; 4 uLnTx>CT_TextUnderlineLineFollowText uLn>CT_LineProperties
                                  ; 5 uFillTx>CT_TextUnderlineFillFollowText uFill>CT_TextUnderlineFillGroupWrapper
                                  ; 6.. latin,ea,cs,sym>CT_TextFont hlinkClick,hlinkMouseOver>CT_Hyperlink
                                  rtl>CT_Boolean $extLst
                                  ; @ kumimoji,b,i,normalizeH,noProof,dirty,err,smtClean>boolean lang altLang u strike
                                  cap bmk sz,kern,smtId>number spc>number|string baseline>fracPrth
CT_TextFont                       @ typeface! panose pitchFamily charset>number
CT_TextUnderlineLineFollowText
CT_TextUnderlineFillFollowText
CT_TextUnderlineFillGroupWrapper  0 $fill
CT_Boolean                        @ val>boolean
`,
);
