/*
 * Works out which section a change of the document affects, and what its placeholders look like
 * afterwards. `findPlaceholderUpdate` expects that the tree has been changed and the secured
 * pieces have been shifted, because it compares paths with their current starts. Its result, or
 * the update that came with the instruction, then goes to `applyPlaceholderUpdate`, which stores
 * the heights and drawings in the section.
 */
import { isEqual } from "@zorvy/utils";
import { isPathWithin } from "../instruction/listChanges.ts";
import {
  type DocumentFile,
  type DocumentNode,
  type DocumentPath,
  type FloatingDrawing,
  findElementByPath,
  isBodyPath,
  type SecuredPiece,
} from "./DocumentFile.ts";
import type { DocumentInstruction, PlaceholderData, PlaceholderUpdate } from "./DocumentInstruction.ts";
import { isPlaceholderPiece, sectionOf } from "./securedPieces.ts";

/** Describes the layout of secured content. Only available to editors who can see it. */
export interface PlaceholderProvider {
  describe(
    file: DocumentFile,
    piece: SecuredPiece,
  ): { readonly open: PlaceholderData; readonly closed: PlaceholderData };
  /** Returns the heights of a paragraph's lines. */
  getLines(file: DocumentFile, path: DocumentPath): readonly number[];
}

/** The fields whose changes can affect a placeholder. */
const LAYOUT_FIELDS = ["pPr", "rPr", "anchor", "choice", "relativeHeight"];
/**
 * Means that a section is affected although none of its placeholders gets new content.
 */
const NO_CHANGE: PlaceholderUpdate = { iO: [], iC: [] };

/** Returns the first section affected by an instruction, and the changes of its placeholders. */
export function findPlaceholderUpdate(
  file: DocumentFile,
  instruction: DocumentInstruction,
  rollback: readonly DocumentInstruction[],
  getPh: PlaceholderProvider | undefined,
): readonly [id: string, update: PlaceholderUpdate] | undefined {
  const { t, path } = instruction;
  if (instruction.t === "ie" && instruction.sectionId !== undefined) {
    // The element is already in the body at this path. Spreading the array gives an object with
    // the indexes as keys, so a single picture is stored under 0.
    const objects = { ...listFloatingDrawings(findElementByPath(file, path)) } as Record<number, FloatingDrawing>;
    const data = { s: path, phlHeights: getPh?.getLines(file, path) ?? [], objects };
    return [instruction.sectionId, { iO: [data], iC: [data] }];
  }
  if (path[0] === "sections") {
    if (instruction.t === "ue") return path.length === 1 ? [instruction.prop, NO_CHANGE] : undefined;
    // A deleted piece is no longer in the file, so it is taken from the insertion that would
    // restore it.
    const piece = rollback[0]?.t === "ie" ? rollback[0].content : findElementByPath(file, path);
    return isPlaceholderPiece(piece)
      ? [`${path[1]}`, { iO: [], iC: [{ s: piece.s, ...piece.ph.content }] }]
      : undefined;
  }
  if (!isBodyPath(path)) return undefined;
  // Adding or removing a child changes its container: for [1, 0] that is [1]. For [1] it is the
  // empty path, which lies within no piece.
  const changed = t === "ie" || t === "de" ? path.slice(0, -1) : path;
  for (const { id, c_ } of Object.values(file.sections)) {
    const pieces = c_.filter(({ s }) => isPathWithin(changed, s));
    if (!pieces.length) continue;
    if (!getPh || (instruction.t === "ue" && !LAYOUT_FIELDS.includes(instruction.prop))) return [id, NO_CHANGE];
    // A field update describes all the enclosing pieces of the section, any other change just the
    // first.
    const described = pieces.slice(0, t === "ue" ? undefined : 1).map((piece) => getPh.describe(file, piece));
    return [id, { iO: described.map(({ open }) => open), iC: described.map(({ closed }) => closed) }];
  }
  return undefined;
}

/**
 * Reads `iC` alone and finds pieces by their start; entries without a matching piece have no
 * effect. Pieces are copied instead of written to, because a rollback can still hold the same `ph`
 * objects. Other fields, such as `span`, are kept.
 */
export function applyPlaceholderUpdate(file: DocumentFile, id: string, { iC }: PlaceholderUpdate): void {
  const section = sectionOf(file, id);
  if (!section) return;
  section.c_ = section.c_.map((piece) => {
    const data = iC.find(({ s }) => isEqual(s, piece.s));
    return data
      ? { ...piece, ph: { ...piece.ph, content: { phlHeights: data.phlHeights, objects: data.objects } } }
      : piece;
  });
}

/** Returns the shapes and pictures that are anchored in a paragraph. */
function listFloatingDrawings({ c_: runs = [] }: DocumentNode): FloatingDrawing[] {
  return runs
    .flatMap((run) => run.c_ ?? [])
    .flatMap((child) => {
      // The drawing is either the child itself or sits under its `choice`.
      const { anchor } = (child.t_ === "drawing" ? child : child.choice?.drawing) ?? {};
      const data = anchor?.t_ === "wp_anchor" ? anchor.graphic?.graphicData : undefined;
      const drawn = data?.wordprocessingShape ?? data?.picture;
      if (!drawn) return [];
      // Missing geometry counts as 0, so the drawing is still listed.
      const { ext, rot = 0 } = drawn.spPr?.xfrm ?? {};
      return {
        type: data.wordprocessingShape ? "shape" : "picture",
        x: Number(anchor.positionH?.posOffset?.v_ ?? 0),
        y: Number(anchor.positionV?.posOffset?.v_ ?? 0),
        width: ext?.cx ?? 0,
        height: ext?.cy ?? 0,
        rotate: rot,
        relativeHeight: anchor.relativeHeight ?? 0,
      } as const;
    });
}
