import * as v from "valibot";

export const supportReport = v.object({ kind: v.picklist(["idle", "collecting"]) });
/** Whether a support report is being saved. */
export type SupportReport = v.InferOutput<typeof supportReport>;
