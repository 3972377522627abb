import { PageNumberLabel } from "@zorvy/design-system";
import { viewport } from "@zorvy/graphics";
import { observer } from "@zorvy/signals/react";
import { debounce } from "@zorvy/utils";
import { useEffect, useState } from "react";
import { documentView } from "../../view/DocumentView.ts";

const SHOWN_MS = 1200;
/** Distance from the scroll bar in pixels. */
const MARGIN = 24;
/** Shorter scroll steps don't show the indicator, because they come from moving the caret or slow reading. */
const MIN_SCROLL_STEP = 50;

/** Displays the current page number next to the scroll bar while the user scrolls. */
export const PageNumberIndicator = observer(() => {
  const [isShown, setShown] = useState(false);
  useEffect(() => {
    const hide = debounce(() => setShown(false), SHOWN_MS);
    const stop = viewport.activePane.scrolled(({ y }) => {
      if (Math.abs(y) < MIN_SCROLL_STEP) return;
      setShown(true);
      hide();
    });
    return () => {
      stop();
      hide.cancel();
    };
  }, []);
  const { pages } = documentView;
  if (!isShown || !pages || pages.column.pages.length < 2) return null;
  const { x, y } = viewport.element!.getBoundingClientRect();
  const { width, height } = viewport.viewport;
  const share = Math.min(1, viewport.viewport.y / Math.max(1, viewport.contentFrame.height - height));
  const place = { left: x + width - MARGIN, top: y + MARGIN + share * (height - 2 * MARGIN) };
  return (
    <div
      data-testid="page-number-indicator"
      style={{ position: "fixed", translate: "-100% -50%", pointerEvents: "none", ...place }}
    >
      <PageNumberLabel pageNumber={pages.activePage + 1} total={pages.column.pages.length} />
    </div>
  );
});
