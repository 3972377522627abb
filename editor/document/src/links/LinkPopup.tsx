import { Popover } from "@zorvy/design-system";
import { LinkBar } from "@zorvy/editor-shared/controls";
import { linkCommandProps } from "@zorvy/editor-shared/links";
import { viewport } from "@zorvy/graphics";
import { caretBoxOf } from "@zorvy/mapper";
import { observer } from "@zorvy/signals/react";
import type { ComplexFieldHyperlink } from "@zorvy/zizove";
import { useState } from "react";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cursorBefore } from "../positions/positions.ts";
import { findOnPages } from "../selection/screen/findOnPages.ts";
import { OnPage } from "../selection/screen/OnPage.tsx";
import { addressOf, findLinkDestination } from "./followLink.ts";
import { linkCopy, linkEdit, linkOpen, linkRemove, selectedTarget } from "./linkActions.ts";
import { selectedHyperlink } from "./linksAt.ts";
import { t } from "./messages.ts";

/** Displays the target of the link at the caret, with actions for it. Doesn't take the focus from the document. */
export const LinkPopup = observer(() => {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [dismissed, setDismissed] = useState<ComplexFieldHyperlink>();
  const [link, target] = [selectedHyperlink(), selectedTarget()];
  const caret = editorSelection.caret && findOnPages(editorSelection.caret);
  if (!link || !target || !caret || link === dismissed) return null;
  const start = findOnPages(cursorBefore(link));
  const box = caretBoxOf(start && start.line === caret.line ? start : caret);
  const address = addressOf(target);
  const position = address ? undefined : findLinkDestination(target);
  return (
    <OnPage ref={setAnchor} pageIndex={caret.pageIndex} box={box} style={{ isolation: "isolate" }}>
      {anchor && (
        <Popover
          key={`${box.x} ${box.y}`}
          isOpen
          onOpenChange={() => setDismissed(link)}
          anchor={anchor}
          scope={anchor}
          boundary={viewport.element}
          label={linkCommandProps.insert.label}
          takesFocus={false}
          closeOnInteractOutside={false}
          className="zrv-link-popup"
          testId="link-popup"
        >
          <LinkBar
            title={address ?? (position ? position.text || t("place") : t("no_place"))}
            open={linkOpen}
            actions={address ? [linkCopy, linkEdit, linkRemove] : [linkEdit, linkRemove]}
          />
        </Popover>
      )}
    </OnPage>
  );
});
