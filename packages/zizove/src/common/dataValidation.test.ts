/*
 * Collects the declared members whose type validation can't tell, as `Class.member`, so that a
 * failure names them.
 */
import "../index.ts";
import { expect, it } from "vitest";
import { isValidMemberValue } from "./dataValidation.ts";
import { ModelNode } from "./ModelNode.ts";
import { declaredMembers, memberTraits } from "./members.ts";
import { nodeTypesOf } from "./nodeTypes.ts";

it("every member declares its type, or has an initial value that shows it", () => {
  // Other tests may have registered nodes of their own before.
  const types = nodeTypesOf(ModelNode).filter((Class) => !`${Class._typeName}`.startsWith("Test"));
  const silent = types.flatMap((Class) =>
    declaredMembers(Class).flatMap((name) => {
      if (memberTraits(Class)[name]!.holdsNode) return [];
      // One accepted sample is enough. An undeclared member that starts as `undefined` gets the
      // type "undefined", which none of the samples has.
      return ["a", 1, true, [], {}].some((value) => isValidMemberValue(Class, [name], value))
        ? []
        : `${Class.name}.${name}`;
    }),
  );
  expect(silent).toEqual([]);
});
