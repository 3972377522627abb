/*
 * Checks that latent styles keep their values and unknown attributes when they are read and
 * written, and that values equal to the defaults are left out.
 */
import { expect, it } from "vitest";
import {
  latentStyleDefaults,
  readLatentStyle,
  readLatentStyleDefaults,
  writeLatentStyle,
  writeLatentStyles,
} from "./latentStyles.ts";

// The priority 99 equals the default and is dropped, while the count 376 differs from the default
// 20 and is written.
it("writes only latent values that differ from the defaults, and unknown attributes", () => {
  const element = { count: 376, defUIPriority: 99, "w16:x": "1", children: [] };
  const { defaults, unsupported } = readLatentStyleDefaults(element);
  expect(defaults).toEqual({ ...latentStyleDefaults, count: 376 });
  const written = writeLatentStyles({ defaults, unsupported, exceptions: [{ name: "heading 1", uiPriority: 9 }] });
  expect(written).toMatchObject({ __tag: "latentStyles", count: 376, "w16:x": "1" });
  expect(written).not.toHaveProperty("defUIPriority");
  expect(written!.children).toMatchObject([{ __tag: "lsdException", name: "heading 1", uiPriority: 9 }]);
  // Unknown attributes alone are not enough for an element to be written.
  expect(writeLatentStyles({ defaults: latentStyleDefaults, exceptions: [], unsupported })).toBeUndefined();
});

it("keeps unknown attributes of an exception", () => {
  const element = {
    __tag: "lsdException",
    __type: "w:CT_LsdException",
    name: "List",
    locked: false,
    "w16:x": "1",
  } as const;
  // `locked: false` is kept although it equals the general default, because an exception may have
  // to override a document whose own default is true.
  const style = readLatentStyle(element);
  expect(style).toEqual({ name: "List", locked: false, unsupported: { "w16:x": "1" } });
  expect(writeLatentStyle(style)).toMatchObject(element);
});
