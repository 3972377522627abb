/*
 * Shows recent files and drafts as one list that the keyboard can walk through, or an invitation
 * to create or open a file. Both stores feed `buildRecentListItems`, whose result mixes day
 * headers with rows; the focus logic counts rows only. One row at a time can be reached with Tab,
 * and the keys in `STEPS` move the focus from there. When a row gets the focus it reports back,
 * which updates `visited` and so the current row.
 */
import { Button, layerStack, Typography } from "@zorvy/design-system";
import { UpdateNotices } from "@zorvy/editor-shared/updates";
import { observer } from "@zorvy/signals/react";
import { clamp } from "@zorvy/utils";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { recentFilesStore } from "../files/RecentFilesStore.ts";
import { recoverableDraftsStore } from "../files/RecoverableDraftsStore.ts";
import { hubStore } from "../HubStore.ts";
import { createLabel, t } from "../messages.ts";
import { buildRecentListItems } from "./buildRecentListItems.ts";
import { RecentRow } from "./RecentRow.tsx";

/** Number of rows by which each key moves the focus. */
const STEPS: Readonly<Record<string, number>> = {
  ArrowUp: -1,
  ArrowDown: 1,
  PageUp: -10,
  PageDown: 10,
  Home: -Infinity,
  End: Infinity,
};

/** The recent files and drafts, grouped by day, or a message if there are none. */
export const RecentList = observer(() => {
  const area = useRef<HTMLElement>(null);
  const items = buildRecentListItems(recentFilesStore.entries, recoverableDraftsStore.drafts, Date.now());
  const rows = items.filter((item) => item.type !== "header");
  // If the focused row is renamed or deleted, the row at the same position gets the focus.
  const [visited, setVisited] = useState({ id: "", index: 0 });
  // A renamed file has a new path and so a new id, which makes the search fail and the old index
  // count. If the last of three rows is deleted, index 2 becomes 1. With no rows the result is -1.
  const found = rows.findIndex(({ id }) => id === visited.id);
  const current = found >= 0 ? found : Math.min(visited.index, rows.length - 1);

  // An effect event reads the latest `rows` and `current`, although the effect that uses it runs
  // only once.
  const focusRow = useEffectEvent((step: number) => {
    const buttons = area.current!.querySelectorAll<HTMLElement>(rows.length ? ".zrv-recent-row-main" : "button");
    // The clamp turns the infinite steps of Home and End into the first and last row. PageUp from
    // row 3 gives -7, which becomes 0.
    buttons[clamp(current + step, 0, buttons.length - 1)]?.focus();
  });
  useEffect(() => {
    layerStack.focusDocument = () => focusRow(0);
    const handleKey = (event: KeyboardEvent) => {
      const step = STEPS[event.key];
      const isInList = area.current!.contains(event.target as Node);
      // Keys without an entry in `STEPS` have no step and keep their normal effect. While nothing
      // has the focus, the event comes from the body, and the first key only focuses the current
      // row without moving on.
      if (!step || !(isInList || event.target === document.body)) return;
      event.preventDefault();
      focusRow(isInList ? step : 0);
    };
    window.addEventListener("keydown", handleKey);
    return () => {
      window.removeEventListener("keydown", handleKey);
      layerStack.focusDocument = () => {};
    };
  }, []);

  return (
    <main ref={area} className="zrv-recent">
      <UpdateNotices />
      <Typography as="h1" typography="heading-lg">
        {t("recent")}
      </Typography>
      {rows.length === 0 ? (
        <Invitation />
      ) : (
        <ul className="zrv-recent-list" tabIndex={-1}>
          {items.map((item) =>
            item.type === "header" ? (
              <li key={item.id} className="zrv-recent-day">
                <h2>{item.label}</h2>
              </li>
            ) : (
              <RecentRow
                key={item.id}
                row={item}
                isCurrent={item === rows[current]}
                onFocus={() => setVisited({ id: item.id, index: rows.indexOf(item) })}
              />
            ),
          )}
        </ul>
      )}
    </main>
  );
});

/**
 * The first kind gets the highlighted button, since its index is 0.
 */
const Invitation = observer(() => (
  <div className="zrv-invitation" data-testid="invitation">
    <div className="zrv-invitation-sheets" aria-hidden>
      <span />
      <span />
      <span />
    </div>
    <Typography as="h2" typography="heading-md">
      {t("empty_title")}
    </Typography>
    <Typography as="p" color="secondary">
      {t("empty_description")}
    </Typography>
    <div className="zrv-invitation-buttons">
      {hubStore.kinds.map((kind, index) => (
        <Button key={kind} view={index ? "neutral" : "brand"} size="lg" onClick={() => hubStore.create(kind)}>
          {createLabel(kind)}
        </Button>
      ))}
      <Button size="lg" onClick={() => hubStore.selectFile(null)}>
        {t("open_file")}
      </Button>
    </div>
  </div>
));
