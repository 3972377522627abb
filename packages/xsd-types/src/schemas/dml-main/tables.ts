/*
 * Describes tables and table styles under the a prefix. A table has a column grid and rows of
 * cells, and it names its style by tableStyleId or embeds one as tableStyle. A style gives
 * formatting per table part, such as the whole table, bands, first row or corner cells, and each
 * part splits into text and cell settings.
 */
import { table } from "../../types/table.ts";

// In CT_TableCellProperties the six border lines take 0 to 5 and cell3D 6, which is why $fill is
// written as 7 and headers start at 8; adding a line means renumbering both. Style parts accept
// either a direct value or a theme reference in one slot, as with fill and fillRef. The b and i of
// CT_TableStyleTextStyle are not boolean because they also allow a default state besides on and
// off.
table(
  "a",
  "plain",
  `
# Tables.
CT_Table                0.. tblPr>CT_TableProperties tblGrid!>CT_TableGrid tr*>CT_TableRow
CT_TableProperties      0 $fill ; 1 $effects ; 2 tableStyle>CT_TableStyle tableStyleId>=string ; 3 $extLst
                        ; @ rtl,firstRow,firstCol,lastRow,lastCol,bandRow,bandCol>boolean
CT_TableGrid            0* gridCol>CT_TableCol
CT_TableCol             0 $extLst ; @ w!>coordPx
CT_TableRow             0.. tc*>CT_TableCell $extLst ; @ h!>coordPx
CT_TableCell            0.. txBody>CT_TextBody tcPr>CT_TableCellProperties $extLst
                        ; @ rowSpan,gridSpan>number hMerge,vMerge>boolean id
CT_TableCellProperties  0.. lnL,lnR,lnT,lnB,lnTlToBr,lnBlToTr>CT_LineProperties cell3D>CT_Cell3D ; 7 $fill
                        ; 8.. headers>CT_Headers $extLst
                        ; @ marL,marR,marT,marB>coordPx vert anchor horzOverflow anchorCtr>boolean
CT_Headers              0* header>=string
CT_Cell3D               0.. bevel!>CT_Bevel lightRig>CT_LightRig $extLst ; @ prstMaterial

# Table styles.
CT_TableStyleList        0* tblStyle>CT_TableStyle ; @ def!
CT_TableStyle            0.. tblBg>CT_TableBackgroundStyle
                         wholeTbl,band1H,band2H,band1V,band2V,lastCol,firstCol,lastRow,seCell,swCell>CT_TablePartStyle
                         firstRow,neCell,nwCell>CT_TablePartStyle $extLst ; @ styleId! styleName!
CT_TablePartStyle        0.. tcTxStyle>CT_TableStyleTextStyle tcStyle>CT_TableStyleCellStyle
CT_TableStyleTextStyle   0 font>CT_FontCollection fontRef>CT_FontReference ; 1 $color ; 2 $extLst ; @ b i
CT_TableStyleCellStyle   0 tcBdr>CT_TableCellBorderStyle ; 1 fill>CT_FillProperties fillRef>CT_StyleMatrixReference
                         ; 2 cell3D>CT_Cell3D
CT_TableCellBorderStyle  0.. left,right,top,bottom,insideH,insideV,tl2br,tr2bl>CT_ThemeableLineStyle $extLst
CT_ThemeableLineStyle    0 ln>CT_LineProperties lnRef>CT_StyleMatrixReference
CT_TableBackgroundStyle  0 fill>CT_FillProperties fillRef>CT_StyleMatrixReference
                         ; 1 effect>CT_EffectProperties effectRef>CT_StyleMatrixReference
`,
);
