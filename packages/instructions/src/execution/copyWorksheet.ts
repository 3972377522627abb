import { cloneFrom, createFromObject, type WorksheetNode } from "@zorvy/workbook";

/** The extensions that list the slicers of pivot tables and of tables, and the timelines. */
const SLICERS = /^\{(A8765BA9|3A4CF648|7E03D99C)-/i;

/**
 * A sheet to stand beside its original, without what needs names of its own: tables, cells of an XML map, pivot tables,
 * slicers and drawings.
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

/** The comments of a sheet under new ids, which their replies and the notes that mirror them follow. */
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

/** A GUID that a text alone decides, since every editor has to arrive at the same copy. */
function guidOf(text: string): string {
  // FNV-1a with 128 bits.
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
