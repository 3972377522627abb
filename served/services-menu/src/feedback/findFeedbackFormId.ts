import { appSettings } from "@zorvy/session-editor";

/** The subjects of feedback by the names that callers use: the editors, and the assistant's responses. */
const SUBJECTS = {
  document: "document",
  spreadsheet: "spreadsheet",
  "spreadsheet-new-2": "spreadsheet",
  elvaniAiFeedback: "elvaniAiFeedback",
} as const;

/** Returns the id of the feedback form for a subject, or `undefined` if the operator has none. */
export function findFeedbackFormId(subject: keyof typeof SUBJECTS): string | undefined {
  const { environment, services } = appSettings();
  return services?.feedback?.[SUBJECTS[subject]]?.[environment === "production" ? "production" : "testing"];
}
