import type { Box } from "@zorvy/graphics";
import { observer } from "@zorvy/signals/react";
import type { ComponentProps } from "react";
import { documentView } from "../../view/DocumentView.ts";

interface OnPageProps extends ComponentProps<"div"> {
  pageIndex: number;
  /** From the page's corner, at zoom 1. */
  box: Box;
}

/**
 * Covers a box of a page, for components in the slot "overPages". It follows scroll and zoom, and what is in it keeps
 * its own size. A press on it doesn't reach the text, unless its style lets the pointer through.
 */
export const OnPage = observer(({ pageIndex, box, style, ...rest }: OnPageProps) => {
  const { pages } = documentView;
  if (!pages?.column.pages[pageIndex]) return null;
  const { x, y, width, height } = pages.toScrollPane(pageIndex, box);
  return <div {...rest} style={{ position: "absolute", left: x, top: y, width, height, ...style }} />;
});
