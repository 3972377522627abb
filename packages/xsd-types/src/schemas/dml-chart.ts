/*
 * Registers the elements of the c prefix, from the chart space down to single data points. A
 * chartSpace holds a chart, whose plot area holds chart groups and axes; the groups hold series,
 * and these refer to their data or contain it. Names with "$" are groups of fields that other
 * entries include, so a change to one affects each type that uses it. The same element name can
 * have different types: userShapes is a whole drawing as a root element, but only a reference by
 * r:id inside a chart space.
 */
import { table } from "../types/table.ts";

// "0.." numbers fields upwards from 0, a bare "0" puts alternatives at one position, and "0*" also
// lets them repeat. ";" starts a new run with its own number, which must follow on from the fields
// before it: in CT_Title, tx, layout and overlay take 0 to 2, $format 3 and 4, and $extLst 5, so
// the alignment is at 6. A field added to $axis would therefore mean raising the 14 there and the
// 15 in the four axis types. For "number|string", number is tried first: "150" becomes 150, while
// "150%" stays a string.
table(
  "c",
  "plain",
  `
$root    chartSpace>CT_ChartSpace userShapes>cdr:CT_Drawing chart>CT_RelId
$series  idx!,order!>CT_UnsignedInt tx>CT_SerTx spPr>a:CT_ShapeProperties
$label   numFmt>CT_NumFmt $format dLblPos>CT_DLblPos
         showLegendKey,showVal,showCatName,showSerName,showPercent,showBubbleSize>CT_Boolean separator>=string
$axis    0.. axId!>CT_UnsignedInt scaling!>CT_Scaling delete>CT_Boolean axPos!>CT_AxPos
         majorGridlines,minorGridlines>CT_ChartLines title>CT_Title numFmt>CT_NumFmt
         majorTickMark,minorTickMark>CT_TickMark tickLblPos>CT_TickLblPos $format crossAx!>CT_UnsignedInt
         ; 14 crosses>CT_Crosses crossesAt>CT_Double
$format  spPr>a:CT_ShapeProperties txPr>a:CT_TextBody
$extLst  extLst>CT_ExtensionList

# Value wrappers, references and extensions.
CT_Boolean         @ val>boolean
CT_Double          @ val!>number
CT_UnsignedInt     @ val!>number
CT_RelId           @ r:id!
CT_TextLanguageID  @ val!
CT_Extension       0 ?! ; @ uri
CT_ExtensionList   0* ext>CT_Extension

# Data and data sources.
CT_NumVal           0 v!>=string ; @ idx!>number formatCode
CT_NumData          0.. formatCode>=string ptCount>CT_UnsignedInt pt*>CT_NumVal $extLst
CT_NumRef           0.. f!>=string numCache>CT_NumData $extLst
CT_NumDataSource    0 numRef>CT_NumRef numLit>CT_NumData
CT_StrVal           0 v!>=string ; @ idx!>number
CT_StrData          0.. ptCount>CT_UnsignedInt pt*>CT_StrVal $extLst
CT_StrRef           0.. f!>=string strCache>CT_StrData $extLst
CT_Lvl              0* pt>CT_StrVal
CT_MultiLvlStrData  0.. ptCount>CT_UnsignedInt lvl*>CT_Lvl $extLst
CT_MultiLvlStrRef   0.. f!>=string multiLvlStrCache>CT_MultiLvlStrData $extLst
CT_AxDataSource     0 multiLvlStrRef>CT_MultiLvlStrRef numRef>CT_NumRef numLit>CT_NumData strRef>CT_StrRef
                    strLit>CT_StrData
CT_Tx               0 strRef>CT_StrRef rich>a:CT_TextBody
CT_SerTx            0 strRef>CT_StrRef v>=string

# Layout.
CT_LayoutTarget  @ val
CT_LayoutMode    @ val
CT_ManualLayout  0.. layoutTarget>CT_LayoutTarget xMode,yMode,wMode,hMode>CT_LayoutMode x,y,w,h>CT_Double $extLst
CT_Layout        0.. manualLayout>CT_ManualLayout $extLst

# Title, 3-D view, walls and data table.
CT_Title         0.. tx>CT_Tx layout>CT_Layout overlay>CT_Boolean $format $extLst
                 ; 6 qix:alignment>qix:CT_CustomAlignment ; @ mc:Ignorable
CT_RotX          @ val>number
CT_HPercent      @ val>number|string
CT_RotY          @ val>number
CT_DepthPercent  @ val>number|string
CT_Perspective   @ val>number
CT_View3D        0.. rotX>CT_RotX hPercent>CT_HPercent rotY>CT_RotY depthPercent>CT_DepthPercent rAngAx>CT_Boolean
                 perspective>CT_Perspective $extLst
CT_Thickness     @ val!>number|string
CT_Surface       0.. thickness>CT_Thickness spPr>a:CT_ShapeProperties pictureOptions>CT_PictureOptions $extLst
CT_DTable        0.. showHorzBorder,showVertBorder,showOutline,showKeys>CT_Boolean $format $extLst

# Chart-group settings.
CT_Grouping        @ val
CT_BarGrouping     @ val
CT_BarDir          @ val
CT_Shape           @ val
CT_ScatterStyle    @ val
CT_RadarStyle      @ val
CT_OfPieType       @ val
CT_GapAmount       @ val>number|string
CT_Overlap         @ val>number|string
CT_BubbleScale     @ val>number|string
CT_SizeRepresents  @ val
CT_FirstSliceAng   @ val>number
CT_HoleSize        @ val>number|string
CT_SplitType       @ val
CT_CustSplit       0* secondPiePt>CT_UnsignedInt
CT_SecondPieSize   @ val>number|string
CT_ChartLines      0 spPr>a:CT_ShapeProperties
CT_UpDownBar       0 spPr>a:CT_ShapeProperties
CT_UpDownBars      0.. gapWidth>CT_GapAmount upBars,downBars>CT_UpDownBar $extLst
CT_BandFmt         0.. idx!>CT_UnsignedInt spPr>a:CT_ShapeProperties
CT_BandFmts        0* bandFmt>CT_BandFmt

# Picture fills.
CT_PictureFormat     @ val!
CT_PictureStackUnit  @ val!>number
CT_PictureOptions    0.. applyToFront,applyToSides,applyToEnd>CT_Boolean pictureFormat>CT_PictureFormat
                     pictureStackUnit>CT_PictureStackUnit

# Data labels, markers, data points, trendlines and error bars.
CT_NumFmt         @ formatCode! sourceLinked>boolean
CT_LblAlgn        @ val!
CT_DLblPos        @ val!
CT_DLbl           0 idx!>CT_UnsignedInt ; 1 delete>CT_Boolean ; 1.. layout>CT_Layout tx>CT_Tx $label $extLst
CT_DLbls          0* dLbl>CT_DLbl ; 1 delete>CT_Boolean
                  ; 1.. $label showLeaderLines>CT_Boolean leaderLines>CT_ChartLines $extLst
CT_MarkerStyle    @ val!
CT_MarkerSize     @ val>number
CT_Marker         0.. symbol>CT_MarkerStyle size>CT_MarkerSize spPr>a:CT_ShapeProperties $extLst
CT_DPt            0.. idx!>CT_UnsignedInt invertIfNegative>CT_Boolean marker>CT_Marker bubble3D>CT_Boolean
                  explosion>CT_UnsignedInt spPr>a:CT_ShapeProperties pictureOptions>CT_PictureOptions $extLst
CT_TrendlineType  @ val
CT_Order          @ val>number
CT_Period         @ val>number
CT_TrendlineLbl   0.. layout>CT_Layout tx>CT_Tx numFmt>CT_NumFmt $format $extLst
CT_Trendline      0.. name>=string spPr>a:CT_ShapeProperties trendlineType!>CT_TrendlineType order>CT_Order
                  period>CT_Period forward,backward,intercept>CT_Double dispRSqr,dispEq>CT_Boolean
                  trendlineLbl>CT_TrendlineLbl $extLst
CT_ErrDir         @ val!
CT_ErrBarType     @ val
CT_ErrValType     @ val
CT_ErrBars        0.. errDir>CT_ErrDir errBarType!>CT_ErrBarType errValType!>CT_ErrValType noEndCap>CT_Boolean
                  plus,minus>CT_NumDataSource val>CT_Double spPr>a:CT_ShapeProperties $extLst

# Series.
CT_LineSer     0.. $series marker>CT_Marker dPt*>CT_DPt dLbls>CT_DLbls trendline*>CT_Trendline errBars>CT_ErrBars
               cat>CT_AxDataSource val>CT_NumDataSource smooth>CT_Boolean $extLst ; @ qix:_id
CT_ScatterSer  0.. $series marker>CT_Marker dPt*>CT_DPt dLbls>CT_DLbls trendline*>CT_Trendline errBars*>CT_ErrBars
               xVal>CT_AxDataSource yVal>CT_NumDataSource smooth>CT_Boolean $extLst ; @ qix:_id
CT_RadarSer    0.. $series marker>CT_Marker dPt*>CT_DPt dLbls>CT_DLbls cat>CT_AxDataSource val>CT_NumDataSource $extLst
               ; @ qix:_id
CT_BarSer      0.. $series invertIfNegative>CT_Boolean pictureOptions>CT_PictureOptions dPt*>CT_DPt dLbls>CT_DLbls
               trendline*>CT_Trendline errBars>CT_ErrBars cat>CT_AxDataSource val>CT_NumDataSource shape>CT_Shape
               $extLst ; @ qix:_id
CT_AreaSer     0.. $series pictureOptions>CT_PictureOptions dPt*>CT_DPt dLbls>CT_DLbls trendline*>CT_Trendline
               errBars*>CT_ErrBars cat>CT_AxDataSource val>CT_NumDataSource $extLst ; @ qix:_id
CT_PieSer      0.. $series explosion>CT_UnsignedInt dPt*>CT_DPt dLbls>CT_DLbls cat>CT_AxDataSource val>CT_NumDataSource
               $extLst ; @ qix:_id
CT_BubbleSer   0.. $series invertIfNegative>CT_Boolean dPt*>CT_DPt dLbls>CT_DLbls trendline*>CT_Trendline
               errBars*>CT_ErrBars xVal>CT_AxDataSource yVal,bubbleSize>CT_NumDataSource bubble3D>CT_Boolean $extLst
               ; @ qix:_id
CT_SurfaceSer  0.. $series cat>CT_AxDataSource val>CT_NumDataSource $extLst

# Chart groups.
CT_LineChart       0.. grouping!>CT_Grouping varyColors>CT_Boolean ser*>CT_LineSer dLbls>CT_DLbls
                   dropLines,hiLowLines>CT_ChartLines upDownBars>CT_UpDownBars marker,smooth>CT_Boolean
                   axId*!>CT_UnsignedInt $extLst
CT_Line3DChart     0.. grouping!>CT_Grouping varyColors>CT_Boolean ser*>CT_LineSer dLbls>CT_DLbls
                   dropLines>CT_ChartLines gapDepth>CT_GapAmount axId*!>CT_UnsignedInt $extLst
CT_StockChart      0.. ser*!>CT_LineSer dLbls>CT_DLbls dropLines,hiLowLines>CT_ChartLines upDownBars>CT_UpDownBars
                   axId*!>CT_UnsignedInt $extLst
CT_ScatterChart    0.. scatterStyle!>CT_ScatterStyle varyColors>CT_Boolean ser*>CT_ScatterSer dLbls>CT_DLbls
                   axId*!>CT_UnsignedInt $extLst
CT_RadarChart      0.. radarStyle!>CT_RadarStyle varyColors>CT_Boolean ser*>CT_RadarSer dLbls>CT_DLbls
                   axId*!>CT_UnsignedInt $extLst
CT_BarChart        0.. barDir!>CT_BarDir grouping>CT_BarGrouping varyColors>CT_Boolean ser*>CT_BarSer dLbls>CT_DLbls
                   gapWidth>CT_GapAmount overlap>CT_Overlap serLines*>CT_ChartLines axId*!>CT_UnsignedInt $extLst
CT_Bar3DChart      0.. barDir!>CT_BarDir grouping>CT_BarGrouping varyColors>CT_Boolean ser*>CT_BarSer dLbls>CT_DLbls
                   gapWidth,gapDepth>CT_GapAmount shape>CT_Shape axId*!>CT_UnsignedInt $extLst
CT_AreaChart       0.. grouping>CT_Grouping varyColors>CT_Boolean ser*>CT_AreaSer dLbls>CT_DLbls dropLines>CT_ChartLines
                   axId*!>CT_UnsignedInt $extLst
CT_Area3DChart     0.. grouping>CT_Grouping varyColors>CT_Boolean ser*>CT_AreaSer dLbls>CT_DLbls dropLines>CT_ChartLines
                   gapDepth>CT_GapAmount axId*!>CT_UnsignedInt $extLst
CT_PieChart        0.. varyColors>CT_Boolean ser*>CT_PieSer dLbls>CT_DLbls firstSliceAng>CT_FirstSliceAng $extLst
CT_Pie3DChart      0.. varyColors>CT_Boolean ser*>CT_PieSer dLbls>CT_DLbls $extLst
CT_DoughnutChart   0.. varyColors>CT_Boolean ser*>CT_PieSer dLbls>CT_DLbls firstSliceAng>CT_FirstSliceAng
                   holeSize>CT_HoleSize $extLst
CT_OfPieChart      0.. ofPieType!>CT_OfPieType varyColors>CT_Boolean ser*>CT_PieSer dLbls>CT_DLbls gapWidth>CT_GapAmount
                   splitType>CT_SplitType splitPos>CT_Double custSplit>CT_CustSplit secondPieSize>CT_SecondPieSize
                   serLines*>CT_ChartLines $extLst
CT_BubbleChart     0.. varyColors>CT_Boolean ser*>CT_BubbleSer dLbls>CT_DLbls bubble3D>CT_Boolean
                   bubbleScale>CT_BubbleScale showNegBubbles>CT_Boolean sizeRepresents>CT_SizeRepresents
                   axId*!>CT_UnsignedInt $extLst
CT_SurfaceChart    0.. wireframe>CT_Boolean ser*>CT_SurfaceSer bandFmts>CT_BandFmts axId*!>CT_UnsignedInt $extLst
CT_Surface3DChart  0.. wireframe>CT_Boolean ser*>CT_SurfaceSer bandFmts>CT_BandFmts axId*!>CT_UnsignedInt $extLst

# Axes.
CT_AxPos         @ val!
CT_Crosses       @ val!
CT_CrossBetween  @ val!
CT_TickMark      @ val
CT_TickLblPos    @ val
CT_Skip          @ val!>number
CT_TimeUnit      @ val
CT_AxisUnit      @ val!>number
CT_BuiltInUnit   @ val
CT_DispUnitsLbl  0.. layout>CT_Layout tx>CT_Tx $format
CT_DispUnits     0 custUnit>CT_Double builtInUnit>CT_BuiltInUnit ; 1.. dispUnitsLbl>CT_DispUnitsLbl $extLst
CT_Orientation   @ val
CT_LogBase       @ val!>number
CT_Scaling       0.. logBase>CT_LogBase orientation>CT_Orientation max,min>CT_Double $extLst
CT_LblOffset     @ val>number|string
CT_CatAx         +$axis
                 ; 15.. auto>CT_Boolean lblAlgn>CT_LblAlgn lblOffset>CT_LblOffset tickLblSkip,tickMarkSkip>CT_Skip
                 noMultiLvlLbl>CT_Boolean $extLst
CT_DateAx        +$axis
                 ; 15.. auto>CT_Boolean lblOffset>CT_LblOffset baseTimeUnit>CT_TimeUnit majorUnit>CT_AxisUnit
                 majorTimeUnit>CT_TimeUnit minorUnit>CT_AxisUnit minorTimeUnit>CT_TimeUnit $extLst
CT_SerAx         +$axis ; 15.. tickLblSkip,tickMarkSkip>CT_Skip $extLst
CT_ValAx         +$axis
                 ; 15.. crossBetween>CT_CrossBetween majorUnit,minorUnit>CT_AxisUnit dispUnits>CT_DispUnits $extLst

# Plot area, pivot formats, legend and chart.
CT_PlotArea      0 layout>CT_Layout
                 ; 1* areaChart>CT_AreaChart area3DChart>CT_Area3DChart lineChart>CT_LineChart
                 line3DChart>CT_Line3DChart stockChart>CT_StockChart radarChart>CT_RadarChart
                 scatterChart>CT_ScatterChart pieChart>CT_PieChart pie3DChart>CT_Pie3DChart
                 doughnutChart>CT_DoughnutChart barChart>CT_BarChart bar3DChart>CT_Bar3DChart ofPieChart>CT_OfPieChart
                 surfaceChart>CT_SurfaceChart surface3DChart>CT_Surface3DChart bubbleChart>CT_BubbleChart
                 ; 2* valAx>CT_ValAx catAx>CT_CatAx dateAx>CT_DateAx serAx>CT_SerAx
                 ; 3.. dTable>CT_DTable spPr>a:CT_ShapeProperties $extLst
CT_PivotFmt      0.. idx!>CT_UnsignedInt $format marker>CT_Marker dLbl>CT_DLbl $extLst
CT_PivotFmts     0* pivotFmt>CT_PivotFmt
CT_LegendPos     @ val
CT_LegendEntry   0 idx!>CT_UnsignedInt ; 1 delete>CT_Boolean txPr>a:CT_TextBody ; 2 $extLst
CT_Legend        0.. legendPos>CT_LegendPos legendEntry*>CT_LegendEntry layout>CT_Layout overlay>CT_Boolean $format
                 $extLst ; 7 qix:alignment>qix:CT_CustomAlignment ; @ mc:Ignorable
CT_DispBlanksAs  @ val
CT_Chart         0.. title>CT_Title autoTitleDeleted>CT_Boolean pivotFmts>CT_PivotFmts view3D>CT_View3D
                 floor,sideWall,backWall>CT_Surface plotArea!>CT_PlotArea legend>CT_Legend plotVisOnly>CT_Boolean
                 dispBlanksAs>CT_DispBlanksAs showDLblsOverMax>CT_Boolean $extLst

# Chart space, protection and printing.
CT_Style          @ val!>number
CT_PivotSource    0.. name!>=string fmtId!>CT_UnsignedInt extLst*>CT_ExtensionList
CT_Protection     0.. chartObject,data,formatting,selection,userInterface>CT_Boolean
CT_HeaderFooter   0.. oddHeader,oddFooter,evenHeader,evenFooter,firstHeader,firstFooter>=string
                  ; @ alignWithMargins,differentOddEven,differentFirst>boolean
CT_PageMargins    @ l!,r!,t!,b!,header!,footer!>number
CT_PageSetup      @ paperSize,firstPageNumber,horizontalDpi,verticalDpi,copies>number paperHeight paperWidth orientation
                  blackAndWhite,draft,useFirstPageNumber>boolean
CT_PrintSettings  0.. headerFooter>CT_HeaderFooter pageMargins>CT_PageMargins pageSetup>CT_PageSetup
                  legacyDrawingHF>CT_RelId
CT_ExternalData   0 autoUpdate>CT_Boolean ; @ r:id!
CT_ChartSpace     0.. date1904>CT_Boolean lang>CT_TextLanguageID roundedCorners>CT_Boolean style>CT_Style
                  clrMapOvr>a:CT_ColorMapping pivotSource>CT_PivotSource protection>CT_Protection chart!>CT_Chart
                  $format externalData>CT_ExternalData printSettings>CT_PrintSettings userShapes>CT_RelId $extLst
                  ; @ qix:_id
`,
);
