/*
 * Describes the Office additions to VML, prefix "o": defaults and layout for shapes, elements that
 * extend a single shape, diagrams and embedded objects. Some types are reached from $root or by an
 * o: reference in the "v" table, such as o:CT_Lock in its $part group; others only through a
 * parent here, as CT_Rules through CT_ShapeLayout. CT_ShapeDefaults goes the other way and takes
 * its fill, stroke, textbox and shadow from "v", so the two tables depend on each other.
 */
import { table } from "../types/table.ts";

// "plain" leaves bare attribute names without a namespace, so even this table's own prefix is
// spelled out where an attribute has it: o:allowincell, o:href, and o:v, the single required
// attribute of CT_ClipPath. ">=" gives an element a plain value as its text instead of a type: in
// CT_OLEObject, LinkType, LockedField and FieldCodes stand in that order at positions 0, 1 and 2.
// CT_EquationXml must hold one element of whatever kind, since "?" accepts any and "!" makes it
// required.
table(
  "o",
  "plain",
  `
$root  shapedefaults>CT_ShapeDefaults shapelayout>CT_ShapeLayout signatureline>CT_SignatureLine ink>CT_Ink
       diagram>CT_Diagram equationxml>CT_EquationXml skew>CT_Skew extrusion>CT_Extrusion callout>CT_Callout lock>CT_Lock
       OLEObject>CT_OLEObject complex>CT_Complex left,top,right,bottom,column>CT_StrokeChild clippath>CT_ClipPath
       fill>CT_Fill

# Drawing defaults and layout.
CT_ShapeDefaults  0 v:fill>v:CT_Fill v:stroke>v:CT_Stroke v:textbox>v:CT_Textbox v:shadow>v:CT_Shadow skew>CT_Skew
                  extrusion>CT_Extrusion callout>CT_Callout lock>CT_Lock colormru>CT_ColorMru colormenu>CT_ColorMenu
                  ; @ v:ext style fillcolor strokecolor spidmax>number fill,stroke,o:allowincell>trueFalse
CT_ColorMru       @ v:ext colors
CT_ColorMenu      @ v:ext strokecolor fillcolor shadowcolor extrusioncolor
CT_ShapeLayout    0 idmap>CT_IdMap regrouptable>CT_RegroupTable rules>CT_Rules ; @ v:ext
CT_IdMap          @ v:ext data
CT_RegroupTable   0* entry>CT_Entry ; @ v:ext
CT_Entry          @ new,old>number
CT_Rules          0* r>CT_R ; @ v:ext
CT_R              0* proxy>CT_Proxy ; @ id! type how idref
CT_Proxy          @ start,end>trueFalse idref connectloc>number

# Shape extensions.
CT_Lock           @ v:ext position,selection,grouping,ungrouping,rotation,cropping,verticies>trueFalse
                  adjusthandles,text,aspectratio,shapetype>trueFalse
CT_Skew           @ v:ext id offset origin matrix on>trueFalse
CT_Extrusion      @ v:ext type render viewpointorigin viewpoint plane skewamt foredepth backdepth orientation
                  rotationcenter rotationangle colormode color specularity diffusity edge facet brightness lightposition
                  lightlevel lightposition2 lightlevel2
                  on,lockrotationcenter,autorotationcenter,metal,lightface,lightharsh>trueFalse lightharsh2>trueFalse
                  skewangle,orientationangle,shininess>number
CT_Callout        @ v:ext type gap angle drop distance length
                  on,dropauto,lengthspecified,accentbar,textborder,minusx,minusy>trueFalse
CT_Complex        @ v:ext
CT_ClipPath       @ o:v!
CT_Fill           @ v:ext type
CT_StrokeChild    @ v:ext weight color color2 opacity linestyle joinstyle endcap dashstyle filltype src imageaspect
                  imagesize startarrow startarrowwidth startarrowlength endarrow endarrowwidth endarrowlength o:href
                  o:althref o:title on,insetpen,imagealignshape,o:forcedash>trueFalse miterlimit>number
CT_SignatureLine  @ v:ext id provid o:suggestedsigner o:suggestedsigner2 o:suggestedsigneremail signinginstructions
                  addlxml sigprovurl issignatureline,signinginstructionsset,allowcomments,showsigndate>trueFalse
CT_Ink            @ i contentType annotation>trueFalse
CT_EquationXml    0 ?! ; @ contentType

# Diagrams.
CT_Diagram        0 relationtable>CT_RelationTable
                  ; @ v:ext constrainbounds dgmstyle,dgmscalex,dgmscaley,dgmfontsize,dgmbasetextscale>number
                  autoformat,reverse,autolayout>trueFalse
CT_RelationTable  0* rel>CT_Relation ; @ v:ext
CT_Relation       @ v:ext idsrc iddest idcntr

# Embedded objects.
CT_OLEObject  0.. LinkType>=string LockedField>=trueFalse FieldCodes>=string
              ; @ Type ProgID ShapeID DrawAspect ObjectID r:id UpdateMode
`,
);
