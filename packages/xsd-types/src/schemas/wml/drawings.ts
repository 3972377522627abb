/*
 * Describes drawings, old-style pictures, and embedded or linked objects.
 */
import { table } from "../../types/table.ts";

// In CT_Object the kept shapes come at 0, a drawing at 1, and then one of control, objectLink,
// objectEmbed or movie at 2. An embedded or linked object needs its r:id; a control does not.
table(
  "w",
  "qualified",
  `
CT_Drawing      0* wp:anchor>wp:CT_Anchor wp:inline>wp:CT_Inline ; @ qix:_id

# Old-style shapes and embedded objects are kept as they are, in front of the elements named here.
CT_Object       0* ? ; 1 drawing>CT_Drawing
                ; 2 control>CT_Control objectLink>CT_ObjectLink objectEmbed>CT_ObjectEmbed movie>CT_Rel
                ; @ dxaOrig,dyaOrig>twipPx
CT_Picture      0* ? ; 1.. movie>CT_Rel control>CT_Control
CT_ObjectEmbed  @ drawAspect r:id! progId,shapeId,fieldCodes>rawString
CT_ObjectLink   @ drawAspect r:id! progId,shapeId,fieldCodes>rawString updateMode! lockedField>boolean
CT_Control      @ name,shapeid>rawString r:id
`,
);
