import { commentContentToPlainText, type DocumentNode } from "@zorvy/zizove";
import { memo, useEffect, useMemo, useState } from "react";

/** How many paragraphs are added between two frames. */
const BATCH = 200;

interface Paragraph {
  number: number;
  text: string;
}

/** The text of a document, one paragraph after another. A long one grows while the user reads its beginning. */
export function DocumentText({ document }: { document: DocumentNode }) {
  const batches = useMemo(() => inBatches(commentContentToPlainText(document)), [document]);
  const [shown, setShown] = useState(1);
  useEffect(() => {
    if (shown >= batches.length) return;
    const frame = requestAnimationFrame(() => setShown(shown + 1));
    return () => cancelAnimationFrame(frame);
  }, [shown, batches]);
  return (
    <article className="document-text">
      {batches.slice(0, shown).map((paragraphs) => (
        <Batch key={paragraphs[0]!.number} paragraphs={paragraphs} />
      ))}
    </article>
  );
}

const Batch = memo(({ paragraphs }: { paragraphs: Paragraph[] }) => (
  <section>
    {paragraphs.map(({ number, text }) => (
      <p key={number}>{text}</p>
    ))}
  </section>
));

function inBatches(text: string): Paragraph[][] {
  const paragraphs = text.split("\n").map((text, number) => ({ number, text }));
  const batches: Paragraph[][] = [];
  for (let start = 0; start < paragraphs.length; start += BATCH) batches.push(paragraphs.slice(start, start + BATCH));
  return batches;
}
