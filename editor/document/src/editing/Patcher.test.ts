import { describe, expect, it } from "vitest";
import { Patcher } from "./Patcher.ts";

describe("Patcher", () => {
  it("returns the applied operations with their rollbacks, and runs the preprocessor once per change", () => {
    const patcher = new Patcher<number>();
    expect(() => patcher.handle(1)).toThrow("Applier in patcher is not set");
    patcher.setApplier((op) => {
      if (op === 3) throw new Error("refused");
      return -op;
    });
    patcher.setPreProcessor((same) => same.handle(9));
    patcher.handle(1);
    expect(() => patcher.handle(2, 3, 4)).toThrow("refused");
    expect(patcher.commit().join(" ")).toBe("9,1,2 -9,-1,-2");
    patcher.handle(5);
    expect(patcher.commit().join(" ")).toBe("9,5 -9,-5");
  });
});
