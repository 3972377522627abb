// @vitest-environment happy-dom
import { expect, it } from "vitest";
import { Region, regionNavigation } from "./RegionNavigation.ts";

it("enters a panel at its first field, and one without fields at its cross", () => {
  const panel = (body: string) =>
    `<aside data-region="${Region.Sidebar}"><div data-entered-last><button>close</button></div>${body}</aside>`;
  const go = () => {
    // Without a document region `walkRegions` starts at -1, and (-1 + 1) % 1 = 0 is the sidebar.
    regionNavigation.actions!.find(({ name }) => name === "nextRegion")!.run(undefined, "Shortcut");
    return document.activeElement!.textContent;
  };
  // The cross comes first in the markup, so plain document order would focus "close".
  document.body.innerHTML = panel(`<button disabled>no</button><button>field</button>`);
  expect(go()).toBe("field");
  document.body.innerHTML = panel("");
  expect(go()).toBe("close");
});
