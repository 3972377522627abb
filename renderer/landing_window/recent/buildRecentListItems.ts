import type { RecentFileEntry, RecoverableDraft } from "@zorvy/desktop-ipc";
import { formatDay } from "@zorvy/i18n";
import { t } from "../messages.ts";

/** A row of the list, with the time by which it is sorted. */
export type RecentRowItem = { id: string; time: number } & (
  | { type: "file"; entry: RecentFileEntry }
  | { type: "recovery"; draft: RecoverableDraft }
);

export type RecentListItem = RecentRowItem | { type: "header"; id: string; label: string };

/** Merges files and drafts to one list, newest first, with a header for each day in the user's time zone. */
export function buildRecentListItems(
  files: readonly RecentFileEntry[],
  drafts: readonly RecoverableDraft[],
  now: number,
): RecentListItem[] {
  const rows: RecentRowItem[] = [
    ...files.map((entry) => ({ type: "file" as const, id: entry.path, time: entry.lastOpen, entry })),
    ...drafts.map((draft) => ({ type: "recovery" as const, id: draft.key, time: draft.createdAt, draft })),
  ];
  return rows
    .sort((a, b) => b.time - a.time)
    .flatMap((row, index): RecentListItem[] => {
      const day = dayStart(row.time);
      if (index > 0 && dayStart(rows[index - 1]!.time) === day) return [row];
      return [{ type: "header", id: `header:${day}`, label: dayLabel(day, now) }, row];
    });
}

function dayStart(time: number): number {
  return new Date(time).setHours(0, 0, 0, 0);
}

function dayLabel(day: number, now: number): string {
  const today = dayStart(now);
  if (day === today) return t("today");
  // Not every day has 24 hours, so this uses the start of the previous day.
  return day === dayStart(today - 1) ? t("yesterday") : formatDay(day, now);
}
