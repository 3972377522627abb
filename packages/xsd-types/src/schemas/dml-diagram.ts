/*
 * Lays out diagram markup under the drawDiag prefix, in parts that refer to each other. The data
 * model holds points and connections, and a connection names its two ends through srcId and
 * destId, which match the modelId of points. The layout definition is a tree of layout nodes with
 * algorithms, constraints, loops and conditions, and its sample data reuses the data model type.
 * Style and colour definitions hold formatting under named labels, and CT_RelIds links data,
 * layout, style and colours by relationship id. Shape, text and colour types come from the a
 * prefix.
 */
import { table } from "../types/table.ts";

// CT_LayoutNode, CT_ForEach, CT_When and CT_Otherwise share $layout, so an edit to it reaches all
// four; it also lets loops, nodes and conditions nest in each other to any depth. In
// CT_DiagramDefinition title is 0, desc 1, catLst 2, the three sample sets 3 to 5, layoutNode 6
// and the extension list 7, so inserting a name shifts every later one. Ids are number|string
// because a model id may be an integer or a GUID, and both ends of a connection need the same type
// to match. In headers, title*! means repeatable but present at least once.
table(
  "drawDiag",
  "plain",
  `
$root      colorsDef>CT_ColorTransform colorsDefHdr>CT_ColorTransformHeader colorsDefHdrLst>CT_ColorTransformHeaderLst
           dataModel>CT_DataModel layoutDef>CT_DiagramDefinition layoutDefHdr>CT_DiagramDefinitionHeader
           layoutDefHdrLst>CT_DiagramDefinitionHeaderLst relIds>CT_RelIds styleDef>CT_StyleDefinition
           styleDefHdr>CT_StyleDefinitionHeader styleDefHdrLst>CT_StyleDefinitionHeaderLst
$layout    alg>CT_Algorithm shape>CT_Shape presOf>CT_PresentationOf constrLst>CT_Constraints ruleLst>CT_Rules
           forEach>CT_ForEach layoutNode>CT_LayoutNode choose>CT_Choose $extLst
$extLst    extLst>a:CT_OfficeArtExtensionList
$iterator  axis,ptType>string[] hideLastTrans>boolean[] st,cnt,step>number[]

# Data part.
CT_DataModel    0.. ptLst!>CT_PtList cxnLst>CT_CxnList bg>a:CT_BackgroundFormatting whole>a:CT_WholeE2oFormatting
                $extLst
CT_PtList       0* pt>CT_Pt
CT_Pt           0.. prSet>CT_ElemPropSet spPr>a:CT_ShapeProperties t>a:CT_TextBody $extLst
                ; @ modelId!,cxnId>number|string type
CT_ElemPropSet  0.. presLayoutVars>CT_LayoutVariablePropertySet style>a:CT_ShapeStyle
                ; @ presAssocID,custScaleX,custScaleY,custLinFactX,custLinFactY>number|string
                custLinFactNeighborX,custLinFactNeighborY,custRadScaleRad,custRadScaleInc>number|string presName
                presStyleLbl loTypeId loCatId qsTypeId qsCatId csTypeId csCatId phldrT
                presStyleIdx,presStyleCnt,custAng,custSzX,custSzY>number
                coherent3DOff,phldr,custFlipVert,custFlipHor,custT>boolean
CT_CxnList      0* cxn>CT_Cxn
CT_Cxn          0 $extLst
                ; @ modelId!,srcId!,destId!,parTransId,sibTransId>number|string type presId srcOrd!,destOrd!>number
CT_SampleData   0 dataModel>CT_DataModel ; @ useDef>boolean

# Layout variables.
CT_LayoutVariablePropertySet  0.. orgChart>CT_OrgChart chMax>CT_ChildMax chPref>CT_ChildPref
                              bulletEnabled>CT_BulletEnabled dir>CT_Direction hierBranch>CT_HierBranchStyle
                              animOne>CT_AnimOne animLvl>CT_AnimLvl resizeHandles>CT_ResizeHandles
CT_OrgChart                   @ val>boolean
CT_ChildMax                   @ val>number
CT_ChildPref                  @ val>number
CT_BulletEnabled              @ val>boolean
CT_Direction                  @ val
CT_HierBranchStyle            @ val
CT_AnimOne                    @ val
CT_AnimLvl                    @ val
CT_ResizeHandles              @ val

# Layout definition.
CT_DiagramDefinition           0.. title*>CT_Name desc*>CT_Description catLst>CT_Categories
                               sampData,styleData,clrData>CT_SampleData layoutNode!>CT_LayoutNode $extLst
                               ; @ uniqueId minVer defStyle
CT_DiagramDefinitionHeader     0.. title*!>CT_Name desc*!>CT_Description catLst>CT_Categories $extLst
                               ; @ uniqueId! minVer defStyle resId>number
CT_DiagramDefinitionHeaderLst  0* layoutDefHdr>CT_DiagramDefinitionHeader
CT_Name                        @ lang val!
CT_Description                 @ lang val!
CT_Category                    @ type! pri!>number
CT_Categories                  0* cat>CT_Category
CT_LayoutNode                  0* $layout varLst>CT_LayoutVariablePropertySet ; @ name styleLbl chOrder moveWith
CT_ForEach                     0* $layout ; @ name ref $iterator
CT_Choose                      0.. if*!>CT_When else>CT_Otherwise ; @ name
CT_When                        0* $layout ; @ name func! arg op! val!>boolean|number|string $iterator
CT_Otherwise                   0* $layout ; @ name
CT_Algorithm                   0.. param*>CT_Parameter $extLst ; @ type! rev>number
CT_Parameter                   @ type! val!>boolean|number|string
CT_Shape                       0.. adjLst>CT_AdjLst $extLst
                               ; @ rot,zOrderOff>number type r:blip hideGeom,lkTxEntry,blipPhldr>boolean
CT_AdjLst                      0* adj>CT_Adj
CT_Adj                         @ idx!,val!>number
CT_PresentationOf              0 $extLst ; @ $iterator
CT_Constraints                 0* constr>CT_Constraint
CT_Constraint                  0 $extLst
                               ; @ type! for forName ptType refType refFor refForName refPtType op val,fact>number
CT_Rules                       0* rule>CT_NumericRule
CT_NumericRule                 0 $extLst ; @ type! for forName ptType val,fact,max>number

# Style definition.
CT_StyleDefinition           0.. title*>CT_SDName desc*>CT_SDDescription catLst>CT_SDCategories scene3d>a:CT_Scene3D
                             styleLbl*!>CT_StyleLabel $extLst ; @ uniqueId minVer
CT_StyleDefinitionHeader     0.. title*!>CT_SDName desc*!>CT_SDDescription catLst>CT_SDCategories $extLst
                             ; @ uniqueId! minVer resId>number
CT_StyleDefinitionHeaderLst  0* styleDefHdr>CT_StyleDefinitionHeader
CT_SDName                    @ lang val!
CT_SDDescription             @ lang val!
CT_SDCategory                @ type! pri!>number
CT_SDCategories              0* cat>CT_SDCategory
CT_StyleLabel                0.. scene3d>a:CT_Scene3D sp3d>a:CT_Shape3D txPr>CT_TextProps style>a:CT_ShapeStyle $extLst
                             ; @ name!
CT_TextProps                 0 a:sp3d>a:CT_Shape3D a:flatTx>a:CT_FlatText

# Colour transform.
CT_ColorTransform           0.. title*>CT_CTName desc*>CT_CTDescription catLst>CT_CTCategories styleLbl*>CT_CTStyleLabel
                            $extLst ; @ uniqueId minVer
CT_ColorTransformHeader     0.. title*!>CT_CTName desc*!>CT_CTDescription catLst>CT_CTCategories $extLst
                            ; @ uniqueId! minVer resId>number
CT_ColorTransformHeaderLst  0* colorsDefHdr>CT_ColorTransformHeader
CT_CTName                   @ lang val!
CT_CTDescription            @ lang val!
CT_CTCategory               @ type! pri!>number
CT_CTCategories             0* cat>CT_CTCategory
CT_CTStyleLabel             0.. fillClrLst,linClrLst,effectClrLst,txLinClrLst,txFillClrLst,txEffectClrLst>CT_Colors
                            $extLst ; @ name!
CT_Colors                   0* a:$color ; @ meth hueDir

# Relationship ids.
CT_RelIds  @ r:dm! r:lo! r:qs! r:cs!
`,
);
