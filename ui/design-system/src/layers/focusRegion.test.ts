// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { focusRegion, keepFocusInside } from "./focusRegion.ts";

const focused = () => document.activeElement!.id;

/**
 * Replaces the whole body, so no focus or element is left over from an earlier test.
 * `tabindex="-1"` lets the region itself take the focus as a last resort.
 */
function makePlace(body: string): HTMLElement {
  document.body.innerHTML = `<div id="place" tabindex="-1">${body}</div><input id="elsewhere">`;
  return document.getElementById("place")!;
}

// In each row, `it` must win over its rivals. In the first, `last` comes first in the document but
// has turn 3, the button 2, and both plain fields 0, so document order decides between those.
test.each([
  [
    "first field",
    `<p data-entered-last><input id="last"></p><button id="other"></button><input id="it"><input id="next">`,
  ],
  ["chosen radio button", `<input type="radio" id="other"><input type="radio" checked id="it">`],
  ["button that Enter presses", `<button id="other" type="button"></button><button id="it" type="submit"></button>`],
  ["first button that works", `<button disabled id="other"></button><button type="button" id="it"></button>`],
  ["cross, for want of anything else", `<div data-entered-last><button id="it"></button></div>`],
])("the keyboard enters a region at its %s", (_, body) => {
  expect([focusRegion(makePlace(body)), focused()]).toEqual([true, "it"]);
});

test("if the focused item is removed, the next one gets the focus, but not if the focus is elsewhere", async () => {
  const item = (name: string) => `<li><button id="${name}"></button><button id="${name}-delete"></button></li>`;
  const place = makePlace(`<button id="next"></button>${["a", "b", "c", "d"].map(item).join("")}`);
  const leave = keepFocusInside(place);
  const remove = async (index: number) => {
    // The focused button goes with its item. `b-delete` has index 4 among the stops, and once `b`
    // is gone, index 4 is `c-delete`. After `d` nothing follows, so the search runs backwards to
    // `a-delete`.
    place.querySelectorAll("li")[index]!.remove();
    // Disabled buttons still count as stops. Otherwise index 4 would now be `d`.
    place.querySelector("button")!.disabled = true;
    await Promise.resolve();
    return focused();
  };
  document.getElementById("b-delete")!.focus();
  expect([await remove(1), await remove(1), await remove(1)]).toEqual(["c-delete", "d-delete", "a-delete"]);
  // Once a connected control loses the focus, it is forgotten, so the next removal moves nothing.
  (document.activeElement as HTMLElement).blur();
  await Promise.resolve();
  expect(await remove(0)).toBe("");
  leave();
});

test("the focus returns to the field in which the user was writing, and waits for content that is still loading", async () => {
  const place = makePlace("");
  const leave = keepFocusInside(place);
  expect(focused()).toBe("place");
  place.innerHTML = `<input id="first"><form><input id="second"></form><input id="name"><button id="resolve"></button>`;
  await expect.poll(focused).toBe("first");
  document.getElementById("second")!.focus();
  // `name` is outside the form, so it doesn't replace `second` as the remembered field.
  for (const other of ["name", "resolve", "elsewhere"]) document.getElementById(other)!.focus();
  focusRegion(place);
  expect(focused()).toBe("second");
  leave();
});
