/*
 * Declares the types under the prefix qix; data validations use CT_CustomDataValidationColor for
 * their qix:colors children, which need both key and color.
 */
import { table } from "../types/table.ts";

table(
  "qix",
  "plain",
  `
# What the program itself keeps in the files, beside the attribute "qix:_id" that the other tables name.
CT_CustomCommentProperties    @ shapeId resolved>boolean
CT_CustomDataValidationColor  @ key! color!
CT_CustomAlignment            @ val!

# The pictures that it has put into cells.
CT_RichData     0* picture>CT_CellPicture
CT_CellPicture  @ key! name assetId index>number r:id!
`,
);
