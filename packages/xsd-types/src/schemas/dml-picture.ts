/*
 * Declares the picture element, whose own name is pic while nearly all its content has DrawingML
 * types.
 */
import { table } from "../types/table.ts";

table(
  "pic",
  "plain",
  `
$root  pic>CT_Picture

CT_PictureNonVisual  0.. cNvPr!>a:CT_NonVisualDrawingProps cNvPicPr!>a:CT_NonVisualPictureProperties
CT_Picture           0.. nvPicPr!>CT_PictureNonVisual blipFill!>a:CT_BlipFillProperties spPr!>a:CT_ShapeProperties
                     ; @ qix:_id
`,
);
