import type { Box } from "@zorvy/graphics";
import { observer } from "@zorvy/signals/react";
import type { ComponentProps } from "react";
import { documentView } from "../../view/DocumentView.ts";

interface OnPageProps extends ComponentProps<"div"> {
  pageIndex: number;
  /** Relative to the top left corner of the page, at zoom 1. */
  box: Box;
}

/**
 * Covers a box of a page, for components in the slot "overPages". Moves with scrolling and zoom, without scaling its
 * contents. It catches pointer events unless its style disables them.
 */
export const OnPage = observer(({ pageIndex, box, style, ...rest }: OnPageProps) => {
  const { pages } = documentView;
  if (!pages?.column.pages[pageIndex]) return null;
  const { x, y, width, height } = pages.toScrollPane(pageIndex, box);
  return <div {...rest} style={{ position: "absolute", left: x, top: y, width, height, ...style }} />;
});
