import { cloneFrom, createFromObject, type WorksheetNode } from "@zorvy/workbook";

/** The extensions that list slicers and timelines. */
const SLICERS = /^\{(A8765BA9|3A4CF648|7E03D99C)-/i;

/**
 * Returns a copy of a sheet for the same workbook. Omits everything that needs a unique name: tables, XML mappings,
 * pivot tables, slicers and drawings.
 */
export function copyWorksheet(source: WorksheetNode, name: string): WorksheetNode {
  const { singleXmlCells: _cells, ...kept } = source;
  const { sheetPr, sheetViews, drawing, extLst } = kept;
  const { codeName: _, ...properties } = sheetPr ?? {};
  return cloneFrom({
    ...kept,
    ...renewThreadedCommentIds(source, name),
    ...(sheetPr && { sheetPr: properties }),
    sheetViews: { ...sheetViews, sheetView: sheetViews.sheetView.map(({ tabSelected: _, ...view }) => view) },
    tableParts: createFromObject("s:CT_TableParts"),
    pivotTables: [],
    extLst: { ...extLst, ext: extLst.ext.filter(({ uri }) => !SLICERS.test(uri ?? "")) },
    drawing: { ...drawing, wsDr: { ...drawing.wsDr, anchors: [] } },
  });
}

/**
 * Returns the comments of a sheet with new ids, which are also updated in their replies and in the notes that mirror
 * them.
 */
function renewThreadedCommentIds({ threadedComments, comments }: WorksheetNode, name: string) {
  const renewed = new Map(threadedComments.threadedComment.map(({ id }) => [id, guidOf(`${id}${name}`)]));
  const threadedComment = threadedComments.threadedComment.map((comment) => ({
    ...comment,
    id: renewed.get(comment.id),
    ...(renewed.has(comment.parentId) && { parentId: renewed.get(comment.parentId) }),
  }));
  const author = [...comments.authors.author];
  const comment = comments.commentList.comment.map((note) => {
    const uid = renewed.get(note.uid);
    if (uid && author[note.authorId ?? 0]) author[note.authorId ?? 0] = { v_: `tc=${uid}` };
    return uid ? { ...note, uid } : note;
  });
  return {
    threadedComments: { ...threadedComments, threadedComment },
    comments: {
      ...comments,
      authors: { ...comments.authors, author },
      commentList: { ...comments.commentList, comment },
    },
  };
}

/** Returns a GUID that depends only on the text, because every user's copy must be the same. */
function guidOf(text: string): string {
  // The FNV-1a hash with 128 bits.
  let hash = 0x6c62272e07bb014262b821756295c58dn;
  for (const byte of new TextEncoder().encode(text + text)) {
    hash = BigInt.asUintN(128, (hash ^ BigInt(byte)) * 0x1000000000000000000013bn);
  }
  return hash
    .toString(16)
    .toUpperCase()
    .padStart(32, "0")
    .replace(/(.{8})(.{4})(.{4})(.{4})(.{12})/, "{$1-$2-$3-$4-$5}");
}
