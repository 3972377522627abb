import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";

/**
 * The members with the fonts for each kind of script. They must be set together, because theme fonts take precedence
 * over named fonts.
 */
export const fontMembers = {
  latin: ["ascii", "hAnsi", "asciiTheme", "hAnsiTheme"],
  eastAsian: ["eastAsia", "eastAsiaTheme"],
  complex: ["cs", "cstheme"],
} as const;

/** The fonts of a run, one for each kind of script. Theme fonts are stored by their role. */
@registerNodeType
export class Font extends BasedNode {
  static override _typeName: string | undefined = "Font";

  /** The kind of script for characters that are used in several scripts. */
  @field @hasType("string") accessor hint: string | undefined;
  @field @hasType("string") accessor ascii: string | undefined;
  @field @hasType("string") accessor hAnsi: string | undefined;
  @field @hasType("string") accessor eastAsia: string | undefined;
  @field @hasType("string") accessor cs: string | undefined;
  @field @hasType("string") accessor asciiTheme: string | undefined;
  @field @hasType("string") accessor hAnsiTheme: string | undefined;
  @field @hasType("string") accessor eastAsiaTheme: string | undefined;
  @field @hasType("string") accessor cstheme: string | undefined;

  /** The displayed font. As with colours, theme fonts take precedence. */
  get value(): string | undefined {
    return (
      this.#fromTheme(this.hAnsiTheme) || this.hAnsi || this.#fromTheme(this.asciiTheme) || this.ascii || undefined
    );
  }

  /** The members that this record sets for each kind of script. */
  get latin(): Snapshot | undefined {
    return this.#pick("latin");
  }
  get eastAsian(): Snapshot | undefined {
    return this.#pick("eastAsian");
  }
  get complex(): Snapshot | undefined {
    return this.#pick("complex");
  }
  #pick(script: keyof typeof fontMembers): Snapshot | undefined {
    const named = fontMembers[script].filter((member) => this[member] !== undefined);
    return named.length ? Object.fromEntries(named.map((member) => [member, this[member]])) : undefined;
  }

  #fromTheme(role: string | undefined): string | undefined {
    return role && this.hasRoot ? this.root.theme?.getFont(role) : undefined;
  }
}
