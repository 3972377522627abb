/*
 * Converts the numbering part of a document between its typed OOXML elements and the numbering
 * model, in both directions. Reading sorts the children of an element by type: known ones become
 * model objects, and the rest stay in `unsupported`, from which writing puts them back after the
 * known ones. The read and write functions come in pairs, so a member that one of them starts to
 * handle must be handled by the other, or it is lost or written from stale data. List overrides
 * reuse the level functions, with extra rules for the start value.
 */
import type { Typed, TypedElement, TypeName } from "@zorvy/xsd-types";
import { omitAbsentValues } from "../../elements/elementValues.ts";
import { simplify, unsimplify } from "../../elements/simplify.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { drawingToOoxml, readBasedPicture } from "../drawings/drawingTransforms.ts";
import { exportParagraphProperties, importParagraphProperties } from "../properties/paragraphProperties.ts";
import { exportRunProperties, importRunProperties } from "../properties/runProperties.ts";
import { AbstractNumbering } from "./AbstractNumbering.ts";
import { AbstractNumberingLevel } from "./AbstractNumberingLevel.ts";
import type { DocNumbering } from "./DocNumbering.ts";
import { Numbering } from "./Numbering.ts";
import { NumberingBulletPicture } from "./NumberingBulletPicture.ts";

/** Reads the lists of a file into a document. If two have the same id, the later one is used. */
export function readDocNumbering(part: Typed<"w:CT_Numbering">, numbering: DocNumbering): void {
  const { __type, __tag, __prefix, children, ...unsupported } = part;
  const others = readChildren(children, {
    "w:CT_NumPicBullet": (child) => numbering.addBulletPictures(readBulletPicture(child)),
    "w:CT_AbstractNum": (child) => numbering.addAbstractNumbering(readAbstractNumbering(child)),
    "w:CT_Num": (child) => numbering.addNumbering(readNumbering(child)),
  });
  // `others` has a `children` key only if something was left over, so a fully understood part
  // keeps none.
  numbering.unsupported = { ...unsupported, ...others };
}

export function writeDocNumbering(numbering: DocNumbering, context: ExportContext): Typed<"w:CT_Numbering"> {
  const { unsupported, bulletPictures, abstractNums, nums } = numbering;
  // The format wants bullet pictures before abstract definitions and those before lists.
  // `unsupported.children` is merged in here because the `children` key below replaces the one
  // from the spread.
  const children = [
    ...Array.from(bulletPictures.values(), (picture) => writeBulletPicture(picture, context)),
    ...Array.from(abstractNums.values(), writeAbstractNumbering),
    ...Array.from(nums.values(), writeNumbering),
    ...(unsupported.children ?? []),
  ];
  return { ...unsupported, __type: "w:CT_Numbering", __tag: "numbering", children };
}

/**
 * Ties each type name to a reader for that element type. A lookup by a name known only at run time
 * loses this link, hence the cast in `readChildren`.
 */
type ChildReaders = { [Name in TypeName]?: (child: Typed<Name>) => void };

/** Passes each child to the reader for its type. Returns the children without a reader. */
function readChildren(children: readonly TypedElement[] = [], readers: ChildReaders): { children?: TypedElement[] } {
  const others: TypedElement[] = [];
  for (const child of children) {
    const read = readers[child.__type as TypeName] as ((child: TypedElement) => void) | undefined;
    if (read) read(child);
    else others.push(child);
  }
  // An empty object instead of `children: undefined` lets callers spread or merge the result
  // without adding a key.
  return others.length ? { children: others } : {};
}

function readBulletPicture(element: Typed<"w:CT_NumPicBullet">): NumberingBulletPicture {
  const { __type, __tag, __prefix, ...members } = element;
  // A drawing that can't be read as a picture gives a falsy value here. Its raw element then stays
  // in `unsupported` and is written back as it came.
  const drawing = members.drawing && readBasedPicture(members.drawing);
  const { numPicBulletId, ...unsupported } = members;
  // `unsupported` is a fresh rest object, so this leaves the source element alone. It keeps the
  // picture from being held in both forms.
  if (drawing) delete unsupported.drawing;
  return NumberingBulletPicture.new({ numPicBulletId, drawing, unsupported });
}

function writeBulletPicture(picture: NumberingBulletPicture, context: ExportContext): TypedElement {
  const { unsupported, numPicBulletId, drawing } = picture;
  // The members after the spread win over `unsupported`. Without a model drawing nothing is spread
  // for it, so a raw one from `unsupported` survives.
  return {
    ...unsupported,
    __type: "w:CT_NumPicBullet",
    __tag: "numPicBullet",
    numPicBulletId,
    ...(drawing && { drawing: drawingToOoxml(drawing, context) }),
  };
}

function readAbstractNumbering({ children, ...element }: Typed<"w:CT_AbstractNum">): AbstractNumbering {
  const definition = AbstractNumbering.new(simplify(element, "w:CT_AbstractNum"));
  const others = readChildren(children, {
    "w:CT_Lvl": (child) => definition.addNumberingLevel(readNumberingLevel(child)),
  });
  return definition.update(others);
}

function writeAbstractNumbering(definition: AbstractNumbering): TypedElement {
  const { unsupported, abstractNumId, multiLevelType, name, styleLink, numStyleLink, lvl } = definition;
  const children = [...Array.from(lvl.values(), writeNumberingLevel), ...(unsupported.children ?? [])];
  // `unsupported` goes first so that current model values replace it, and `children` already
  // contains its leftover elements.
  const record = { ...unsupported, abstractNumId, multiLevelType, name, styleLink, numStyleLink, children };
  return unsimplify(record, "w:CT_AbstractNum", "abstractNum");
}

/**
 * `rPr` and `pPr` are taken out before `simplify` because run and paragraph properties have
 * importers of their own.
 */
function readNumberingLevel({ rPr, pPr, ...element }: Typed<"w:CT_Lvl">): AbstractNumberingLevel {
  const { pStyle: styleId, ...members } = simplify(element, "w:CT_Lvl");
  return AbstractNumberingLevel.new({
    ...members,
    styleId,
    rPr: rPr && importRunProperties(rPr),
    pPr: pPr && importParagraphProperties(pPr),
  });
}

function writeNumberingLevel(level: AbstractNumberingLevel): TypedElement {
  const { ilvl, start, numFmt, lvlRestart, isLgl, suff, lvlText, lvlPicBulletId, lvlJc, rPr, pPr } = level;
  // Must mirror `readNumberingLevel`: `styleId` goes back to `pStyle`, and both property groups go
  // through their exporters.
  const record = {
    ...level.unsupported,
    ...{ ilvl, start, numFmt, lvlRestart, isLgl, suff, lvlText, lvlPicBulletId, lvlJc },
    pStyle: level.styleId,
    rPr: rPr && exportRunProperties(rPr, "w:CT_RPr"),
    pPr: pPr && exportParagraphProperties(pPr, "w:CT_PPrGeneral"),
  };
  return unsimplify(record, "w:CT_Lvl", "lvl");
}

function readNumbering({ children, ...element }: Typed<"w:CT_Num">): Numbering {
  const list = Numbering.new(simplify(element, "w:CT_Num"));
  // The overrides are added to `list` while the argument is evaluated, so `update` then only
  // receives the children that had no reader.
  return list.update(readChildren(children, { "w:CT_NumLvl": (child) => list.addLvlOverride(readOverride(child)) }));
}

function writeNumbering({ unsupported, numId, abstractNumId, lvlOverrides }: Numbering): TypedElement {
  const children = [...Array.from(lvlOverrides.values(), writeOverride), ...(unsupported.children ?? [])];
  return unsimplify({ ...unsupported, numId, abstractNumId, children }, "w:CT_Num", "num");
}

/**
 * A list can override the formatting of a level, its start, or both. A level that only has a start represents the
 * second case.
 */
function readOverride({ ilvl, lvl, startOverride }: Typed<"w:CT_NumLvl">): AbstractNumberingLevel {
  const level = lvl ? readNumberingLevel(lvl) : new AbstractNumberingLevel();
  const start = startOverride?.val;
  // Marks a start that comes from `lvl` alone. With a start of 3 in `lvl` and no `startOverride`,
  // this is true and the 3 stays, since the absent `start` is omitted from the update. With a
  // `startOverride` of 1, the start becomes 1 and the flag is `undefined` instead of false, so it
  // is omitted, too.
  const keepsCounting = (start === undefined && level.start !== undefined) || undefined;
  return level.update(omitAbsentValues({ ilvl, start, keepsCounting }));
}

function writeOverride(level: AbstractNumberingLevel): TypedElement {
  const lvl = writeNumberingLevel(level);
  // Whatever remains besides the type, tag, level index and start counts as formatting.
  const { __type, __tag, ilvl, start, ...formatting } = lvl;
  // A level with only a start of 5 that restarts its list is written as a `startOverride` without
  // `lvl`. One that keeps counting needs `lvl` even without formatting, as its start has no other
  // place there.
  const record = {
    ilvl,
    startOverride: level.restartsList ? level.start : undefined,
    lvl: level.keepsCounting || Object.keys(formatting).length ? lvl : undefined,
  };
  return unsimplify(record, "w:CT_NumLvl", "lvlOverride");
}
