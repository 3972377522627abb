import type { Tone } from "@zorvy/design-system";
import type { FieldRecord } from "./FieldInspector.ts";

/** The label and colour for each status of an evaluation. */
export const EVALUATION_STATUSES: Readonly<Record<FieldRecord["status"], { label: string; tone: Tone }>> = {
  success: { label: "Вычислено", tone: "success" },
  error: { label: "Ошибка", tone: "danger" },
  notEvaluated: { label: "Не вычислено", tone: "warning" },
};

/** Returns the time of day with milliseconds. */
export function formatRecordTime({ time }: FieldRecord): string {
  return time.slice(11, 23);
}
