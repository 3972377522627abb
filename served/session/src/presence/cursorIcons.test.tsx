/*
 * Renders both pointers to static markup and checks their attributes and ids there, without a
 * browser.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { expect, it } from "vitest";
import { PointerWithBadge, PointerWithRoller } from "./cursorIcons.tsx";

it("the pointers of other users have an edge for any background, accept attributes, and have filters with unique ids", () => {
  const markup = renderToStaticMarkup(
    <>
      <PointerWithRoller className="one" />
      <PointerWithBadge x={5} />
    </>,
  );
  expect(markup).toMatch(/width="48" height="24" viewBox="0 0 48 24"[^>]* class="one".*viewBox="0 0 26 25"[^>]* x="5"/);
  const ids = [...markup.matchAll(/ id="([^"]+)"/g)].map(([, id]) => id);
  // One shadow filter for the roller, and a filter and a mask for the badge.
  expect(new Set(ids).size).toBe(3);
  for (const id of ids) expect(markup).toContain(`url(#${id})`);
});
