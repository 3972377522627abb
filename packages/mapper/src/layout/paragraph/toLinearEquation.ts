/*
 * Flattens the tree of an equation into pieces of text, each with a vertical level. One recursive
 * function chooses the notation by the tag of an element and passes the level down, so that
 * everything inside a script stays on the level of that script. Its helpers put separators,
 * brackets and script signs around the pieces of the children. Empty text and absent children
 * yield no piece.
 */
import type { Snapshot } from "@zorvy/zizove";

/** A part of an equation that is written in a single line. */
export interface LinearEquationPart {
  readonly text: string;
  readonly vertAlign: "baseline" | "subscript" | "superscript";
}

type Level = LinearEquationPart["vertAlign"];

/**
 * Converts an equation from a file to a single line, as in plain text: "(a+b)/2", "√(x+1)". Subscripts and superscripts
 * are lowered or raised.
 */
export function toLinearEquation(equation: Snapshot): LinearEquationPart[] {
  return write(equation, "baseline");
}

function write(element: Snapshot | undefined, level: Level): LinearEquationPart[] {
  if (!element) return [];
  const sign = (text: string): LinearEquationPart[] => (text ? [{ text, vertAlign: level }] : []);
  const part = (name: string) => write(element[name], level);
  const list = (elements: Snapshot[] | undefined, between: string) =>
    (elements ?? []).flatMap((one, index) => [...sign(index ? between : ""), ...write(one, level)]);
  const grouped = (pieces: LinearEquationPart[]) =>
    isOneTerm(pieces) ? pieces : [...sign("("), ...pieces, ...sign(")")];
  // From the baseline, a script changes the level. Within another script it is spelled out
  // instead, so an exponent n+1 there becomes "^(n+1)".
  const script = (name: string, own: Level) => {
    if (level === "baseline") return write(element[name], own);
    // Nested scripts can't be raised or lowered further.
    const pieces = part(name);
    return pieces.length ? [...sign(own === "subscript" ? "_" : "^"), ...grouped(pieces)] : [];
  };
  const scripts = () => [...script("sub", "subscript"), ...script("sup", "superscript")];
  const setting = (name: string): string | undefined => element[`${element.__tag}Pr`]?.[name]?.val;

  switch (element.__tag) {
    case "t":
    case "m:t":
      return sign(element.content ?? "");
    case "del":
    case "moveFrom":
    case "phant":
      return [];
    case "oMathPara":
    case "eqArr":
    case "m":
      // A matrix with two rows of two cells gives "a, b; c, d", with the commas coming from `mr`.
      return list(element.children, "; ");
    case "f":
      return [...grouped(part("num")), ...sign("/"), ...grouped(part("den"))];
    case "rad":
      return [...script("deg", "superscript"), ...sign("√"), ...grouped(part("e"))];
    case "sSub":
    case "sSup":
    case "sSubSup":
      return [...part("e"), ...scripts()];
    case "sPre":
      return [...scripts(), ...part("e")];
    case "nary":
      return [...sign(setting("chr") ?? "∫"), ...scripts(), ...sign(" "), ...part("e")];
    case "limLow":
      return [...part("e"), ...script("lim", "subscript")];
    case "limUpp":
      return [...part("e"), ...script("lim", "superscript")];
    case "func":
      return [...part("fName"), ...sign(" "), ...part("e")];
    case "acc":
      // The default accent is a combining character, so it has to follow what it marks.
      return [...grouped(part("e")), ...sign(setting("chr") ?? "\u0302")];
    case "bar":
      return [...grouped(part("e")), ...sign(setting("pos") === "top" ? "\u0305" : "\u0332")];
    case "d":
      // `??` replaces only a missing setting, so a bracket set to an empty string is left out
      // rather than drawn as "(".
      return [
        ...sign(setting("begChr") ?? "("),
        ...list(element.children, setting("sepChr") ?? "|"),
        ...sign(setting("endChr") ?? ")"),
      ];
    case "mr":
      return list(element.children, ", ");
    default:
      return [...part("e"), ...part("sdtContent"), ...list(element.children, "")];
  }
}

/** Whether an operand needs no brackets, because it is a name or number, or already has brackets. */
function isOneTerm(pieces: readonly LinearEquationPart[]): boolean {
  // Only pieces on the level of the first one count, so x with a raised 2 is tested as "x" and
  // gets no brackets. "a+b", "ab" and nested brackets do get them, but an empty operand doesn't.
  const text = pieces.map(({ text, vertAlign }) => (vertAlign === pieces[0]!.vertAlign ? text : "")).join("");
  return /^(?:[\p{L}\p{M}]|[\d.,]*|\([^()]*\))$/u.test(text);
}
