/*
 * Describes the VML shape vocabulary, prefix "v", as a text table that is passed to table() when
 * the module is imported; nothing is exported, so the import itself is the use. $root lists the
 * elements that can open a tree, and the later lines give a type's children by position, then its
 * attributes after "@". The $ groups hold what the shape types share: $part for children, $common
 * and $shape for attributes. The "o" table refers back to "v" while "v" refers to "o", so neither
 * can resolve all its names when its own call runs.
 */
import { table } from "../types/table.ts";

// A leading number is a child's position: "0" is one choice among the names, "0*" lets them repeat
// in any order, and "0.." counts up, so CT_Stroke has o:left at 0 and o:column at 4. ";" starts
// the next position or the "@" section, as in CT_Shapetype, where o:complex at 1 follows all of
// $part. Commas share the type after ">", so filled,stroked,insetpen are all trueFalse. Under
// "plain" a bare attribute such as fillcolor has no namespace, hence the prefix on o:href. A name
// added to $part reaches each shape type that uses the group.
table(
  "v",
  "plain",
  `
$root    shape>CT_Shape shapetype>CT_Shapetype group>CT_Group background>CT_Background fill>CT_Fill formulas>CT_Formulas
         handles>CT_Handles imagedata>CT_ImageData path>CT_Path textbox>CT_Textbox shadow>CT_Shadow stroke>CT_Stroke
         textpath>CT_TextPath arc>CT_Arc curve>CT_Curve image>CT_Image line>CT_Line oval>CT_Oval polyline>CT_PolyLine
         rect>CT_Rect roundrect>CT_RoundRect
$part    path>CT_Path formulas>CT_Formulas handles>CT_Handles fill>CT_Fill stroke>CT_Stroke shadow>CT_Shadow
         textbox>CT_Textbox textpath>CT_TextPath imagedata>CT_ImageData o:skew>o:CT_Skew o:extrusion>o:CT_Extrusion
         o:callout>o:CT_Callout o:lock>o:CT_Lock o:clippath>o:CT_ClipPath o:signatureline>o:CT_SignatureLine
         w10:wrap>w10:CT_Wrap w10:anchorlock>w10:CT_AnchorLock
         w10:bordertop,w10:borderbottom,w10:borderleft,w10:borderright>w10:CT_Border x:ClientData>x:CT_ClientData
         ppt:textdata>ppt:CT_Rel
$common  id style href target class title alt coordsize coordorigin wrapcoords o:spid o:hralign o:bordertopcolor
         o:borderleftcolor o:borderbottomcolor o:borderrightcolor o:dgmlayout o:dgmlayoutmru o:insetmode
         print,o:oned,o:doubleclicknotify,o:button,o:userhidden,o:bullet,o:hr,o:hrstd>trueFalse
         o:hrnoshade,o:allowincell,o:allowoverlap,o:userdrawn>trueFalse o:regroupid,o:hrpct,o:dgmnodekind>number
$shape   chromakey fillcolor opacity strokecolor strokeweight o:connectortype o:bwmode o:bwpure o:bwnormal
         filled,stroked,insetpen,o:forcedash,o:oleicon,o:ole,o:preferrelative>trueFalse o:cliptowrap,o:clip>trueFalse
         o:spt>number
$image   src cropleft croptop cropright cropbottom gain blacklevel gamma grayscale,bilevel>trueFalse

# The root of a part of its own, which has no schema and is called "xml".
CT_Part  0* o:shapelayout>o:CT_ShapeLayout shapetype>CT_Shapetype shape>CT_Shape

# Shapes.
CT_Shape       0* $part o:ink>o:CT_Ink ppt:iscomment>ppt:CT_Empty o:equationxml>o:CT_EquationXml
               ; @ $common $shape type adj path o:gfxdata equationxml
CT_Shapetype   0* $part ; 1 o:complex>o:CT_Complex ; @ $common $shape adj path o:master
CT_Group       0* $part group>CT_Group shape>CT_Shape shapetype>CT_Shapetype arc>CT_Arc curve>CT_Curve image>CT_Image
               line>CT_Line oval>CT_Oval polyline>CT_PolyLine rect>CT_Rect roundrect>CT_RoundRect o:diagram>o:CT_Diagram
               ; @ $common filled>trueFalse fillcolor editas o:tableproperties o:tablelimits
CT_Arc         0* $part ; @ $common $shape startAngle,endAngle>number
CT_Curve       0* $part ; @ $common $shape from control1 control2 to
CT_Image       0* $part ; @ $common $shape $image
CT_Line        0* $part ; @ $common $shape from to
CT_Oval        0* $part ; @ $common $shape
CT_PolyLine    0* $part o:ink>o:CT_Ink ; @ $common $shape points
CT_Rect        0* $part ; @ $common $shape
CT_RoundRect   0* $part ; @ $common $shape arcsize
CT_Background  0 fill>CT_Fill ; @ id fillcolor o:bwmode o:bwpure o:bwnormal o:targetscreensize filled>trueFalse

# What shapes are made of.
CT_Fill       0 o:fill>o:CT_Fill
              ; @ id type color opacity color2 src o:href o:althref size origin position aspect colors focus focussize
              focusposition method angle o:title o:opacity2 r:id o:relid
              on,alignshape,o:detectmouseclick,recolor,rotate>trueFalse
CT_Stroke     0.. o:left,o:top,o:right,o:bottom,o:column>o:CT_StrokeChild
              ; @ id weight color opacity linestyle joinstyle endcap dashstyle filltype src imageaspect imagesize color2
              startarrow startarrowwidth startarrowlength endarrow endarrowwidth endarrowlength o:href o:althref o:title
              r:id o:relid on,imagealignshape,o:forcedash,insetpen>trueFalse miterlimit>number
CT_Shadow     @ id type color opacity offset color2 offset2 origin matrix on,obscured>trueFalse
CT_Path       @ id v limo textboxrect o:connecttype o:connectlocs o:connectangles
              fillok,strokeok,shadowok,arrowok,gradientshapeok,textpathok,insetpenok>trueFalse o:extrusionok>trueFalse
CT_Formulas   0* f>CT_F
CT_F          @ eqn
CT_Handles    0* h>CT_H
CT_H          @ position polar map xrange yrange radiusrange invx,invy,switch>trueFalse
CT_ImageData  @ id chromakey embosscolor recolortarget o:href o:althref o:title o:relid r:id r:pict r:href $image
              o:oleid,o:movie>number o:detectmouseclick>trueFalse
CT_Textbox    0 w:txbxContent>w:CT_TxbxContent ? ; @ id style inset o:insetmode o:singleclick>trueFalse
CT_TextPath   @ id style string on,fitshape,fitpath,trim,xscale>trueFalse
`,
);
