import { appSettings } from "@zorvy/session-editor";

/** The editors by the names that pages have for them, and what the assistant answers. */
const SUBJECTS = {
  document: "document",
  spreadsheet: "spreadsheet",
  "spreadsheet-new-2": "spreadsheet",
  elvaniAiFeedback: "elvaniAiFeedback",
} as const;

/** Returns the id of the form in which users say what they think of something, if the operator has one. */
export function feedbackForm(subject: keyof typeof SUBJECTS): string | undefined {
  const { environment, services } = appSettings();
  return services?.feedback?.[SUBJECTS[subject]]?.[environment === "production" ? "production" : "testing"];
}
