import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { BasedNode } from "../common/BasedNode.ts";
import { field, nodeField } from "../common/fields.ts";
import { Identity } from "../common/Identity.ts";
import { ParagraphIdentity, TextIdentity } from "../common/identities.ts";
import { ModelLeafNode, ModelTreeNode } from "../common/ModelTreeNode.ts";
import { ZizoveModel } from "../common/ZizoveModel.ts";
import type { Chunk } from "./Chunk.ts";
import { readChunkDeferred } from "./readChunk.ts";
import { writeChunk } from "./writeChunk.ts";

@(new Identity("BenchStyle").identifyAndRegister)
class Style extends BasedNode {
  @field accessor b: boolean | undefined;
  @field accessor i: boolean | undefined;
  @field accessor sz: number | undefined;
}

@(new Identity("BenchRoot").identifyAndRegister)
class Root extends ModelTreeNode {}

@ParagraphIdentity.identifyAndRegister
class Paragraph extends ModelTreeNode {}

@TextIdentity.identifyAndRegister
class Text extends ModelLeafNode {
  @field accessor value = "";
  @nodeField(() => Style) accessor styles: Style | undefined;
}

/** 10,000 paragraphs of ten formatted texts each. */
function build(): ModelTreeNode {
  const root = new Root();
  for (let p = 0; p < 10_000; p++) {
    const paragraph = new Paragraph();
    for (let t = 0; t < 10; t++)
      paragraph.append(Text.new({ value: "some words of text ", styles: { b: true, sz: 12 } }));
    root.append(paragraph);
  }
  return root;
}

const plain = () => new ZizoveModel({ reactive: false });

export default [
  { name: "model: build 100,000 plain leaves", limit: 1000, run: () => plain().run(build) },
  {
    name: "model: write 100,000 leaves",
    limit: 2000,
    prepare: () => plain().run(build),
    run: (root: ModelTreeNode) => writeChunk(root),
  },
  {
    name: "model: longest hold of the page while loading 100,000 reactive leaves",
    limit: 50,
    prepare: () => JSON.parse(JSON.stringify(writeChunk(plain().run(build)))),
    run: (chunk: Chunk) => {
      const before = process.memoryUsage().heapUsed;
      const task = new ZizoveModel().run(() => readChunkDeferred(chunk));
      const start = performance.now();
      let stepStart = start;
      let longest = 0;
      let step = task.next();
      for (; !step.done; step = task.next()) {
        longest = Math.max(longest, performance.now() - stepStart);
        stepStart = performance.now();
      }
      (globalThis as any).gc?.();
      const megabytes = step.value.hasParent ? 0 : (process.memoryUsage().heapUsed - before) / 1e6;
      console.log(`     loaded in ${(performance.now() - start).toFixed(0)} ms, ${megabytes.toFixed(0)} MB`);
      return longest;
    },
  },
] satisfies Benchmark<any>[];
