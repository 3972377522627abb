/*
 * Declares the presentation part under the prefix p, with its properties, view settings, comments,
 * tags and slide synchronisation, and the root elements for slides, layouts, masters and notes.
 * CT_Presentation does not hold slides or masters itself: its lists hold entries whose required
 * r:id points to a relationship, and the target is found through that. Custom shows likewise list
 * slides by r:id, while show and publishing settings pick a custom show by its number. The
 * $extLst, CT_Empty and extension rows serve the whole prefix, so a change to them reaches beyond
 * this table, to animations.ts for instance.
 */
import { table } from "../../types/table.ts";

// In CT_Presentation the count puts sldMasterIdLst at 0, sldIdLst at 3, notesSz at 5 and $extLst
// at 14; notesSz is the only required child. A sldId needs both id and r:id, but a sldMasterId may
// lack its id. CT_ShowProperties makes two separate choices, the kind of show at 0 and the slides
// at 1, before penClr at 2. CT_Extension has two groups at position 0, so qix:commentProperties
// has a type of its own beside the wildcard and no order between them. CT_Comment ends with
// CT_ExtensionListModify instead of $extLst, because its list also carries mod.
table(
  "p",
  "plain",
  `
$root    cmAuthorLst>CT_CommentAuthorList cmLst>CT_CommentList oleObj>CT_OleObject presentation>CT_Presentation
         presentationPr>CT_PresentationProperties sld>CT_Slide sldLayout>CT_SlideLayout sldMaster>CT_SlideMaster
         handoutMaster>CT_HandoutMaster notesMaster>CT_NotesMaster notes>CT_NotesSlide sldSyncPr>CT_SlideSyncProperties
         tagLst>CT_TagList viewPr>CT_ViewProperties
$extLst  extLst>CT_ExtensionList

# What all parts use.
CT_Empty
CT_Extension            0* ? ; 0 qix:commentProperties>qix:CT_CustomCommentProperties ; @ uri!
CT_ExtensionList        0* ext>CT_Extension
CT_ExtensionListModify  0* ext>CT_Extension ; @ mod>boolean
CT_StringTag            @ name! val!

# The presentation.
CT_Presentation                0.. sldMasterIdLst>CT_SlideMasterIdList notesMasterIdLst>CT_NotesMasterIdList
                               handoutMasterIdLst>CT_HandoutMasterIdList sldIdLst>CT_SlideIdList sldSz>CT_SlideSize
                               notesSz!>a:CT_PositiveSize2D smartTags>CT_SmartTags embeddedFontLst>CT_EmbeddedFontList
                               custShowLst>CT_CustomShowList photoAlbum>CT_PhotoAlbum custDataLst>CT_CustomerDataList
                               kinsoku>CT_Kinsoku defaultTextStyle>a:CT_TextListStyle modifyVerifier>CT_ModifyVerifier
                               $extLst
                               ; @ serverZoom>fracPrth firstSlideNum,bookmarkIdSeed>number
                               showSpecialPlsOnTitleSld,rtl,removePersonalInfoOnSave,compatMode>boolean
                               strictFirstAndLastChars,embedTrueTypeFonts,saveSubsetFonts>boolean
                               autoCompressPictures>boolean conformance
CT_SlideMasterIdList           0* sldMasterId>CT_SlideMasterIdListEntry
CT_NotesMasterIdList           0 notesMasterId>CT_NotesMasterIdListEntry
CT_HandoutMasterIdList         0 handoutMasterId>CT_HandoutMasterIdListEntry
CT_SlideIdList                 0* sldId>CT_SlideIdListEntry
CT_EmbeddedFontList            0* embeddedFont>CT_EmbeddedFontListEntry
CT_EmbeddedFontListEntry       0.. font!>a:CT_TextFont regular,bold,italic,boldItalic>CT_EmbeddedFontDataId
CT_CustomShowList              0* custShow>CT_CustomShow
CT_CustomShow                  0.. sldLst!>CT_SlideRelationshipList $extLst ; @ name! id!>number
CT_PhotoAlbum                  0 $extLst ; @ bw,showCaptions>boolean layout frame
CT_SlideMasterIdListEntry      0 $extLst ; @ id>number r:id!
CT_NotesMasterIdListEntry      0 $extLst ; @ r:id!
CT_HandoutMasterIdListEntry    0 $extLst ; @ r:id!
CT_SlideIdListEntry            0 $extLst ; @ id!>number r:id!
CT_SlideRelationshipListEntry  @ r:id!
CT_SlideRelationshipList       0* sld>CT_SlideRelationshipListEntry
CT_EmbeddedFontDataId          @ r:id!
CT_SmartTags                   @ r:id!
CT_SlideSize                   @ cx!,cy!>coordPx type
CT_Kinsoku                     @ lang invalStChars! invalEndChars!
CT_ModifyVerifier              @ algorithmName hashValue saltValue cryptProviderType cryptAlgorithmClass
                               cryptAlgorithmType saltData hashData cryptProvider algIdExtSource
                               cryptProviderTypeExtSource
                               spinValue,cryptAlgorithmSid,spinCount,algIdExt,cryptProviderTypeExt>number

# Presentation properties.
CT_PresentationProperties  0.. htmlPubPr>CT_HtmlPublishProperties webPr>CT_WebProperties prnPr>CT_PrintProperties
                           showPr>CT_ShowProperties clrMru>a:CT_ColorMRU $extLst
CT_HtmlPublishProperties   0 sldAll>CT_Empty sldRg>CT_IndexRange custShow>CT_CustomShowId ; 1 $extLst
                           ; @ showSpeakerNotes>boolean target title r:id!
CT_WebProperties           0 $extLst
                           ; @ showAnimation,resizeGraphics,allowPng,relyOnVml,organizeInFolders>boolean
                           useLongFilenames>boolean imgSz encoding clr
CT_PrintProperties         0 $extLst ; @ prnWhat clrMode hiddenSlides,scaleToFitPaper,frameSlides>boolean
CT_ShowProperties          0 present>CT_Empty browse>CT_ShowInfoBrowse kiosk>CT_ShowInfoKiosk
                           ; 1 sldAll>CT_Empty sldRg>CT_IndexRange custShow>CT_CustomShowId
                           ; 2.. penClr>a:CT_Color $extLst ; @ loop,showNarration,showAnimation,useTimings>boolean
CT_IndexRange              @ st!,end!>number
CT_CustomShowId            @ id!>number
CT_ShowInfoBrowse          @ showScrollbar>boolean
CT_ShowInfoKiosk           @ restart>number

# View properties.
CT_ViewProperties             0.. normalViewPr>CT_NormalViewProperties slideViewPr>CT_SlideViewProperties
                              outlineViewPr>CT_OutlineViewProperties notesTextViewPr>CT_NotesTextViewProperties
                              sorterViewPr>CT_SlideSorterViewProperties notesViewPr>CT_NotesViewProperties
                              gridSpacing>a:CT_PositiveSize2D $extLst ; @ lastView showComments>boolean
CT_NormalViewProperties       0.. restoredLeft!,restoredTop!>CT_NormalViewPortion $extLst
                              ; @ showOutlineIcons,snapVertSplitter,preferSingleView>boolean vertBarState horzBarState
CT_CommonSlideViewProperties  0.. cViewPr!>CT_CommonViewProperties guideLst>CT_GuideList
                              ; @ snapToGrid,snapToObjects,showGuides>boolean
CT_GuideList                  0* guide>CT_Guide
CT_OutlineViewProperties      0.. cViewPr!>CT_CommonViewProperties sldLst>CT_OutlineViewSlideList $extLst
CT_OutlineViewSlideList       0* sld>CT_OutlineViewSlideEntry
CT_SlideViewProperties        0.. cSldViewPr!>CT_CommonSlideViewProperties $extLst
CT_NotesViewProperties        0.. cSldViewPr!>CT_CommonSlideViewProperties $extLst
CT_NotesTextViewProperties    0.. cViewPr!>CT_CommonViewProperties $extLst
CT_SlideSorterViewProperties  0.. cViewPr!>CT_CommonViewProperties $extLst ; @ showFormatting>boolean
CT_NormalViewPortion          @ sz!>fracPrth autoAdjust>boolean
CT_CommonViewProperties       0.. scale!>a:CT_Scale2D origin!>a:CT_Point2D ; @ varScale>boolean
CT_OutlineViewSlideEntry      @ r:id! collapse>boolean
CT_Guide                      @ orient pos>coordPx

# Comments.
CT_CommentAuthorList  0* cmAuthor>CT_CommentAuthor
CT_CommentAuthor      0 $extLst ; @ id!,lastIdx!,clrIdx!>number name! initials!
CT_CommentList        0* cm>CT_Comment
CT_Comment            0.. pos!>a:CT_Point2D text!>=string extLst>CT_ExtensionListModify ; @ authorId!,idx!>number dt

# Tags and slide synchronisation.
CT_TagList              0* tag>CT_StringTag
CT_SlideSyncProperties  0 $extLst ; @ serverSldId! serverSldModifiedTime! clientInsertedTime!
`,
);
