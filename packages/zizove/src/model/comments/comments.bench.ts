/*
 * Measures how long it takes to open a document with many comments. `buildPackage` creates the
 * package as the preparation, and `open` imports it and reads the resulting chunk into a new
 * model. Comments, markers and extensions are generated from the same list of numbers, which keeps
 * them connected.
 */
import type { Benchmark } from "../../../../../scripts/build/benchmark.ts";
import { readChunk } from "../../chunk/readChunk.ts";
import { ZizoveModel } from "../../common/ZizoveModel.ts";
import { documentPackage, importWithoutReactivity } from "../../testing/openAndSave.ts";
import { run } from "../../testing/textXml.ts";

type Package = Awaited<ReturnType<typeof documentPackage>>;

const COUNT = 1000;

/** A document with a comment in each paragraph. Every third comment replies to the previous one. */
function buildPackage(): Promise<Package> {
  const ids = Array.from({ length: COUNT }, (_, id) => id);
  const body = ids.map(
    (id) =>
      `<w:p>${run("Some words")}<w:commentRangeStart w:id="${id}"/>${run("of a text")}<w:commentRangeEnd w:id="${id}"/><w:r><w:commentReference w:id="${id}"/></w:r></w:p>`,
  );
  // The number also serves as the id of the comment's only paragraph, by which the extension below
  // finds the comment.
  const comments = ids.map(
    (id) =>
      `<w:comment w:id="${id}" w:author="A" w:date="2024-05-01T10:00:00Z"><w:p w14:paraId="${id}">${run("What is this?")}</w:p></w:comment>`,
  );
  const extensions = ids.map((id) => {
    // Comment 2 replies to 1 and comment 5 to 4, while 0 and 3 stand alone. A parent is never a
    // reply itself.
    const parent = id % 3 === 2 ? ` w15:paraIdParent="${id - 1}"` : "";
    return `<w15:commentEx w15:paraId="${id}"${parent} w15:done="0"/>`;
  });
  return documentPackage(body.join(""), {
    comments: `<w:comments>${comments.join("")}</w:comments>`,
    commentsExtended: `<w15:commentsEx>${extensions.join("")}</w15:commentsEx>`,
  });
}

/** Opens a document as the application does, from its package to the renderer's model. */
function open(snapshot: Package): unknown {
  const chunk = importWithoutReactivity(snapshot);
  return new ZizoveModel().run(() => readChunk(chunk));
}

export default [
  { name: "comments: open 1,000", limit: 2000, prepare: buildPackage, run: open },
] satisfies Benchmark<any>[];
