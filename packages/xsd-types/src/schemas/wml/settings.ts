/*
 * Types the settings of a whole document, from view and protection to compatibility flags.
 * CT_Settings is one long sequence whose entries lead to small types, many of them with nothing
 * but attributes. Position follows the order of writing here, so a new entry belongs where the
 * schema expects the element and not simply at the end. Only activeWritingStyle, attachedSchema
 * and smartTagType repeat and go into the children array; the other entries are single members.
 * footnotePr and endnotePr use the document-wide note types, which also list separators.
 */
import { table } from "../../types/table.ts";

// A star on one name repeats that field alone: in CT_DocRsids, rsidRoot is at 0 and occurs once,
// while rsid is at 1 and goes into children. compatSetting follows the compatibility flags in the
// same way. $password gives both protection types the same optional attributes, so a file may use
// algorithmName with hashValue and saltValue, or the cryptProviderType family with hash and salt.
// m:mathPr and sl:schemaLibrary state their prefix because a bare name gets the w of this table. A
// type after a comma list applies to each name in that list. CT_ShapeDefaults has only the
// wildcard, which takes children without a field.
table(
  "w",
  "qualified",
  `
CT_Settings                0.. writeProtection>CT_WriteProtection view>CT_View zoom>CT_Zoom
                           removePersonalInformation,removeDateAndTime,doNotDisplayPageBoundaries>CT_OnOff
                           displayBackgroundShape,printPostScriptOverText,printFractionalCharacterWidth>CT_OnOff
                           printFormsData,embedTrueTypeFonts,embedSystemFonts,saveSubsetFonts,saveFormsData>CT_OnOff
                           mirrorMargins,alignBordersAndEdges,bordersDoNotSurroundHeader>CT_OnOff
                           bordersDoNotSurroundFooter,gutterAtTop,hideSpellingErrors,hideGrammaticalErrors>CT_OnOff
                           activeWritingStyle*>CT_WritingStyle proofState>CT_Proof formsDesign>CT_OnOff
                           attachedTemplate>CT_Rel linkStyles>CT_OnOff stylePaneFormatFilter>CT_StylePaneFilter
                           stylePaneSortMethod>CT_StyleSort documentType>CT_DocType mailMerge>CT_MailMerge
                           revisionView>CT_TrackChangesView trackRevisions,doNotTrackMoves,doNotTrackFormatting>CT_OnOff
                           documentProtection>CT_DocProtect autoFormatOverride,styleLockTheme,styleLockQFSet>CT_OnOff
                           defaultTabStop>CT_TwipsMeasure autoHyphenation>CT_OnOff
                           consecutiveHyphenLimit>CT_DecimalNumber hyphenationZone>CT_TwipsMeasure
                           doNotHyphenateCaps,showEnvelope>CT_OnOff summaryLength>CT_DecimalNumberOrPrecent
                           clickAndTypeStyle,defaultTableStyle>CT_String
                           evenAndOddHeaders,bookFoldRevPrinting,bookFoldPrinting>CT_OnOff
                           bookFoldPrintingSheets>CT_DecimalNumber
                           drawingGridHorizontalSpacing,drawingGridVerticalSpacing>CT_TwipsMeasure
                           displayHorizontalDrawingGridEvery,displayVerticalDrawingGridEvery>CT_DecimalNumber
                           doNotUseMarginsForDrawingGridOrigin>CT_OnOff
                           drawingGridHorizontalOrigin,drawingGridVerticalOrigin>CT_TwipsMeasure
                           doNotShadeFormData,noPunctuationKerning>CT_OnOff characterSpacingControl>CT_CharacterSpacing
                           printTwoOnOne,strictFirstAndLastChars>CT_OnOff
                           noLineBreaksAfter,noLineBreaksBefore>CT_Kinsoku
                           savePreviewPicture,doNotValidateAgainstSchema,saveInvalidXml,ignoreMixedContent>CT_OnOff
                           alwaysShowPlaceholderText,doNotDemarcateInvalidXml,saveXmlDataOnly>CT_OnOff
                           useXSLTWhenSaving>CT_OnOff saveThroughXslt>CT_SaveThroughXslt
                           showXMLTags,alwaysMergeEmptyNamespace,updateFields>CT_OnOff hdrShapeDefaults>CT_ShapeDefaults
                           footnotePr>CT_FtnDocProps endnotePr>CT_EdnDocProps compat>CT_Compat docVars>CT_DocVars
                           rsids>CT_DocRsids m:mathPr>m:CT_MathPr attachedSchema*>CT_String themeFontLang>CT_Language
                           clrSchemeMapping>CT_ColorSchemeMapping
                           doNotIncludeSubdocsInStats,doNotAutoCompressPictures>CT_OnOff forceUpgrade>CT_Empty
                           captions>CT_Captions readModeInkLockDown>CT_ReadingModeInkLockDown
                           smartTagType*>CT_SmartTagType sl:schemaLibrary>sl:CT_SchemaLibrary
                           shapeDefaults>CT_ShapeDefaults doNotEmbedSmartTags>CT_OnOff
                           decimalSymbol,listSeparator>CT_String

# Protection.
CT_WriteProtection         @ recommended>boolean $password
CT_DocProtect              @ edit formatting,enforcement>boolean $password
$password                  algorithmName>rawString hashValue saltValue spinCount>number cryptProviderType
                           cryptAlgorithmClass cryptAlgorithmType cryptAlgorithmSid,cryptSpinCount>number
                           cryptProvider>rawString algIdExt algIdExtSource>rawString cryptProviderTypeExt
                           cryptProviderTypeExtSource>rawString hash salt

# View, proofing and revisions.
CT_View                    @ val!
CT_Zoom                    @ val percent!>fracPr
CT_WritingStyle            @ lang! vendorID!,dllVersion!>rawString nlCheck,checkStyle!>boolean appName!>rawString
CT_Proof                   @ spelling grammar
CT_DocType                 @ val!
CT_TrackChangesView        @ markup,comments,insDel,formatting,inkAnnotations>boolean
CT_ReadingModeInkLockDown  @ actualPg!>boolean w!,h!>number fontSz!>fracPr

# Styles, typography and colours.
CT_StylePaneFilter         @ allStyles,customStyles,latentStyles,stylesInUse,headingStyles,numberingStyles>boolean
                           tableStyles,directFormattingOnRuns,directFormattingOnParagraphs>boolean
                           directFormattingOnNumbering,directFormattingOnTables,clearFormatting>boolean
                           top3HeadingStyles,visibleStyles,alternateStyleNames>boolean val
CT_StyleSort               @ val!
CT_CharacterSpacing        @ val!
CT_Kinsoku                 @ lang! val!>rawString
CT_ColorSchemeMapping      @ bg1 t1 bg2 t2 accent1 accent2 accent3 accent4 accent5 accent6 hyperlink followedHyperlink
CT_ShapeDefaults           0* ?

# Captions.
CT_Captions                0.. caption*!>CT_Caption autoCaptions>CT_AutoCaptions
CT_Caption                 @ name!>rawString pos chapNum>boolean heading>number noLabel>boolean numFmt sep
CT_AutoCaptions            0* autoCaption!>CT_AutoCaption
CT_AutoCaption             @ name!,caption!>rawString

# Variables, revision ids, smart tags, saving as XML.
CT_DocVars                 0* docVar>CT_DocVar
CT_DocVar                  @ name!,val!>rawString
CT_DocRsids                0.. rsidRoot,rsid*>CT_LongHexNumber
CT_SmartTagType            @ namespaceuri,name,url>rawString
CT_SaveThroughXslt         @ r:id solutionID>rawString

# Compatibility.
CT_Compat                  0.. useSingleBorderforContiguousCells,wpJustification,noTabHangInd,noLeading>CT_OnOff
                           spaceForUL,noColumnBalance,balanceSingleByteDoubleByteWidth,noExtraLineSpacing>CT_OnOff
                           doNotLeaveBackslashAlone,ulTrailSpace,doNotExpandShiftReturn,spacingInWholePoints>CT_OnOff
                           lineWrapLikeWord6,printBodyTextBeforeHeader,printColBlack,wpSpaceWidth>CT_OnOff
                           showBreaksInFrames,subFontBySize,suppressBottomSpacing,suppressTopSpacing>CT_OnOff
                           suppressSpacingAtTopOfPage,suppressTopSpacingWP,suppressSpBfAfterPgBrk>CT_OnOff
                           swapBordersFacingPages,convMailMergeEsc,truncateFontHeightsLikeWP6,mwSmallCaps>CT_OnOff
                           usePrinterMetrics,doNotSuppressParagraphBorders,wrapTrailSpaces>CT_OnOff
                           footnoteLayoutLikeWW8,shapeLayoutLikeWW8,alignTablesRowByRow,forgetLastTabAlignment>CT_OnOff
                           adjustLineHeightInTable,autoSpaceLikeWord95,noSpaceRaiseLower>CT_OnOff
                           doNotUseHTMLParagraphAutoSpacing,layoutRawTableWidth,layoutTableRowsApart>CT_OnOff
                           useWord97LineBreakRules,doNotBreakWrappedTables,doNotSnapToGridInCell>CT_OnOff
                           selectFldWithFirstOrLastChar,applyBreakingRules,doNotWrapTextWithPunct>CT_OnOff
                           doNotUseEastAsianBreakRules,useWord2002TableStyleRules,growAutofit,useFELayout>CT_OnOff
                           useNormalStyleForList,doNotUseIndentAsNumberingTabStop,useAltKinsokuLineBreakRules>CT_OnOff
                           allowSpaceOfSameStyleInTable,doNotSuppressIndentation,doNotAutofitConstrainedTables>CT_OnOff
                           autofitToFirstFixedWidthCell,underlineTabInNumList,displayHangulFixedWidth>CT_OnOff
                           splitPgBreakAndParaMark,doNotVertAlignCellWithSp,doNotBreakConstrainedForcedTable>CT_OnOff
                           doNotVertAlignInTxbx,useAnsiKerningPairs,cachedColBalance>CT_OnOff
                           compatSetting*>CT_CompatSetting
CT_CompatSetting           @ name,uri,val>rawString
`,
);
