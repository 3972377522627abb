import { CT_Unknown_Type } from "@zorvy/xsd-types";
import { NodePlan } from "./NodePlan.ts";
import { commonFieldValidators } from "./plainValues.ts";

/** The fields of the model that instructions can refer to. */
export const modelPlan = new NodePlan(CT_Unknown_Type, {
  parts: {
    workbook: "s:CT_Workbook",
    worksheet: "s:CT_Worksheet[]",
    styleSheet: "s:CT_Stylesheet",
    sst: "s:CT_Sst",
    metadata: "s:CT_Metadata",
    persons: "sc:CT_PersonList",
  },
  held: { zorvyRichData: "{ richData: Record<string, CellPicture> }", sections: "Record<string, SecuredSection>" },
});
// The model itself isn't a node.
for (const note in commonFieldValidators) modelPlan.plain.delete(note);
