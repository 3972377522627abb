/*
 * Takes one group through collecting, closing and reset, with hand-set timestamps.
 */
import { expect, it } from "vitest";
import { TouchPointerGroup } from "./TouchPointerGroup.ts";

it("a touch group contains the fingers that land within 80 ms, until it is closed", () => {
  const group = new TouchPointerGroup();
  const land = (pointerId: number, timeStamp: number) => group.collect({ pointerId, timeStamp } as PointerEvent);
  // The ids are 0 to 3: 180 - 100 = 80 still counts, 81 doesn't.
  for (const [id, time] of [100, 150, 180, 181].entries()) land(id, time);
  expect([group.close(), group.has(3)]).toEqual([3, false]);
  // In time at 20 ms, but the group is closed.
  land(4, 120);
  expect(group.activePointers(new Map([1, 3, 4].map((id) => [id, id])))).toEqual([1]);
  group.reset();
  land(5, 900);
  expect(group.count).toBe(1);
});
