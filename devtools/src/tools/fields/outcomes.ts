import type { Tone } from "@zorvy/design-system";
import type { FieldRecord } from "./FieldInspector.ts";

/** How an evaluation can end, in words and in a colour. */
export const OUTCOMES: Readonly<Record<FieldRecord["status"], { label: string; tone: Tone }>> = {
  success: { label: "Вычислено", tone: "success" },
  error: { label: "Ошибка", tone: "danger" },
  notEvaluated: { label: "Не вычислено", tone: "warning" },
};

/** The time of day, with its milliseconds. */
export function timeOf({ time }: FieldRecord): string {
  return time.slice(11, 23);
}
