import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { ZizoveModel } from "../common/ZizoveModel.ts";
import { DocumentNode } from "../model/document/DocumentNode.ts";
import { TextNode } from "../model/inline/TextNode.ts";
import { ParagraphNode } from "../model/paragraphs/ParagraphNode.ts";
import { SectionNode } from "../model/sections/SectionNode.ts";
import type { Chunk } from "./Chunk.ts";
import { readChunkDeferred } from "./readChunk.ts";
import { writeChunk } from "./writeChunk.ts";

/** 10,000 paragraphs of ten formatted text nodes each. */
function build(): DocumentNode {
  const section = new SectionNode();
  for (let p = 0; p < 10_000; p++) {
    const paragraph = new ParagraphNode();
    for (let t = 0; t < 10; t++) {
      paragraph.append(
        TextNode.new({ value: "some words of text ", styles: { ownStyles: { rPr: { b: true, sz: 12 } } } }),
      );
    }
    section.append(paragraph);
  }
  return new DocumentNode().append(section);
}

const plain = () => new ZizoveModel({ reactive: false });

export default [
  { name: "model: build 100,000 plain leaves", limit: 1000, run: () => plain().run(build) },
  {
    name: "model: write 100,000 leaves",
    limit: 2000,
    prepare: () => plain().run(build),
    run: (root: DocumentNode) => writeChunk(root),
  },
  {
    name: "model: longest hold of the page while loading 100,000 reactive leaves",
    limit: 50,
    prepare: () => JSON.parse(JSON.stringify(writeChunk(plain().run(build)))),
    run: (chunk: Chunk) => {
      const before = process.memoryUsage().heapUsed;
      const model = new ZizoveModel();
      const task = readChunkDeferred(chunk);
      const next = () => model.run(() => task.next());
      const start = performance.now();
      let stepStart = start;
      let longest = 0;
      let step = next();
      for (; !step.done; step = next()) {
        longest = Math.max(longest, performance.now() - stepStart);
        stepStart = performance.now();
      }
      globalThis.gc?.();
      const megabytes = step.value.hasParent ? 0 : (process.memoryUsage().heapUsed - before) / 1e6;
      console.log(`     loaded in ${(performance.now() - start).toFixed(0)} ms, ${megabytes.toFixed(0)} MB`);
      return longest;
    },
  },
] satisfies Benchmark<any>[];
