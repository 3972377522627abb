/*
 * Turns the rectangles of collaborators' selections, pane by pane, into name labels placed in
 * screen coordinates. As an observer, the component renders again when the observable store values
 * it has read change.
 */
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { clamp } from "@zorvy/utils";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { collaboratorsOverlayStore } from "./CollaboratorsOverlayStore.ts";
import { collaboratorsStore } from "./CollaboratorsStore.ts";
import "./CollaboratorLabels.css";

const { t } = createMessages({
  edits: { ru: "редактирует", en: "editing", tr: "düzenliyor", kk: "өңдеп жатыр" },
});

/**
 * In screen pixels, as it is subtracted after zooming.
 */
const HEIGHT = 20;

/**
 * The names of other users at the frames of their selections. A label is above its frame, or inside it if there is no
 * space above.
 */
export const CollaboratorLabels = observer(() => {
  const { labelledUserIds } = collaboratorsOverlayStore;
  if (!labelledUserIds.length) return null;
  const { zoom, size } = scrollStore;
  const { panes } = panesStore;
  return panes.flatMap((pane) =>
    collaboratorsOverlayStore.userRectsIn(pane).flatMap(({ id, rect, color, path, withPopover }) => {
      const user = collaboratorsStore.users.get(id);
      // A rectangle can belong to a user who is absent from the users' map, so the lookup may
      // fail.
      if (!user || !withPopover || !labelledUserIds.includes(id)) return [];
      const above = pane.y + rect.y * zoom - HEIGHT;
      // With the first pane at 24, a frame starting at 30 would put the label at 10, so it moves
      // inside, to 30. A frame scrolled up to 5 gets its label at 24.
      const top = above < panes[0]!.y ? Math.max(above + HEIGHT, panes[0]!.y) : above;
      // Frames reaching past the view end at its edge.
      const right = clamp(pane.x + (rect.x + rect.width) * zoom, pane.x, size.width);
      return (
        <div
          key={pane.key + id}
          className="zrv-collaborator-place"
          data-whole-sheet={path[1] < 0 && path[2] < 0}
          style={{ top, left: panes[0]!.x, width: right - panes[0]!.x }}
        >
          <div className="zrv-collaborator" style={{ background: color }}>
            <span>{user.name}</span>
            {user.isEditing && <small>{t("edits")}</small>}
          </div>
        </div>
      );
    }),
  );
});
