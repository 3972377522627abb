import type { FieldRecord } from "./FieldInspector.ts";

export interface RecordFilter {
  readonly query: string;
  readonly status: FieldRecord["status"] | "all";
}

/** Returns the records with the given status whose instruction or field id contains the text. */
export function findRecords(records: readonly FieldRecord[], { query, status }: RecordFilter): readonly FieldRecord[] {
  const wanted = query.trim().toLowerCase();
  return records.filter(
    (record) =>
      (status === "all" || record.status === status) &&
      `${record.instruction}\n${record.fieldId ?? ""}`.toLowerCase().includes(wanted),
  );
}
