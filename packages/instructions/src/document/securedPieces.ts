import { isEqual, VError } from "@zorvy/utils";
import { notFoundError } from "../execution/elements.ts";
import { isPathWithin } from "../instruction/listChanges.ts";
import {
  containingList,
  type DocumentFile,
  type DocumentPath,
  findElementByPath,
  isBodyPath,
  nextSiblingPath,
  type SecuredPiece,
} from "./DocumentFile.ts";
import type { DocumentInstruction } from "./DocumentInstruction.ts";
import { transformPathByReason } from "./transformPathByReason.ts";

export function isPlaceholderPiece(piece: unknown): piece is SecuredPiece {
  return (piece as SecuredPiece | undefined)?.t_ === "placeholderPiece";
}

/** Returns the section with this id, which can come from other users. */
export function sectionOf({ sections }: DocumentFile, id: string): DocumentFile["sections"][string] | undefined {
  return Object.hasOwn(sections, id) ? sections[id] : undefined;
}

/** Throws if the instruction would change hidden content, or join it with the content before it. */
export function assertMayEdit({ sections }: DocumentFile, { t, path }: DocumentInstruction): void {
  const hidden = Object.values(sections).flatMap(({ c_ }) => c_.filter(isPlaceholderPiece));
  const places = t === "une" || t === "unt" ? [path, nextSiblingPath(path)] : [t === "ie" ? path.slice(0, -1) : path];
  const isHidden = (place: DocumentPath) =>
    hidden.some(({ s }) => isPathWithin(place, s) || (t === "de" && isPathWithin(s, place)));
  if (isBodyPath(path) && places.some(isHidden))
    throw new VError("Cannot edit a secured section", { additional: { path } });
}

/**
 * Adjusts the positions of secured pieces after an instruction. Returns the instructions that restore the previous
 * ones.
 */
export function shiftSecuredPieces(file: DocumentFile, instruction: DocumentInstruction): DocumentInstruction[] {
  if (!isBodyPath(instruction.path)) return [];
  return Object.entries(file.sections).flatMap(([id, section]): DocumentInstruction[] => {
    const old = section.c_;
    const pieces = old.flatMap((piece) => {
      const s = transformPathByReason(piece.s, instruction);
      return s ? { ...piece, s, e: transformPathByReason(piece.e, instruction) ?? s } : [];
    });
    section.c_ = [...pieces, ...old.flatMap((piece) => splitOff(piece, instruction))];
    return isEqual(section.c_, old) ? [] : [{ t: "ue", path: ["sections", id], prop: "c_", v: old }];
  });
}

/** If a secured element of the body is split, both parts are secured. */
function splitOff(piece: SecuredPiece, { t, path }: DocumentInstruction): SecuredPiece[] {
  if (t !== "spe" || path.length !== 2 || !isPathWithin(path.slice(0, 1), piece.s)) return [];
  const s = nextSiblingPath(piece.s);
  return [{ ...piece, s, e: s, ph: { ...piece.ph, content: { ...piece.ph.content, objects: {} } } }];
}

/** Replaces the content of a section with its placeholders. Returns the instructions that restore the content. */
export function replaceSecuredSection(file: DocumentFile, path: DocumentPath): DocumentInstruction[] {
  const section = path.length === 2 && path[0] === "sections" && findElementByPath(file, path);
  if (!section) throw notFoundError(path);
  const pieces: SecuredPiece[] = section.c_;
  for (const piece of pieces) {
    const { span = 1 } = piece.ph;
    if (typeof piece.s.at(-1) !== "number") throw new TypeError("Cannot get index of document secured sections");
    if (span !== 1) {
      throw new VError("Placeholder span expected to be 1 but was {span}. Piece: {piece}", {
        additional: { span, piece: JSON.stringify(piece) },
      });
    }
  }
  delete file.sections[path[1]!];
  return pieces.flatMap(({ s, ph }): DocumentInstruction[] => {
    const [content] = containingList(file, s)?.splice(Number(s.at(-1)), 1, ph) ?? [];
    return content
      ? [
          { t: "de", path: s },
          { t: "ie", path: s, content },
        ]
      : [];
  });
}
