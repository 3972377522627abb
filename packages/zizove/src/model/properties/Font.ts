import { BasedNode } from "../../common/BasedNode.ts";
import { field, holds } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";

/** The fonts of a run, one for each kind of script. Theme fonts are kept by their roles. */
@registerNodeType
export class Font extends BasedNode {
  static override _typeName: string | undefined = "Font";

  /** The script that characters of several scripts count to. */
  @field @holds("string") accessor hint: string | undefined;
  @field @holds("string") accessor ascii: string | undefined;
  @field @holds("string") accessor hAnsi: string | undefined;
  @field @holds("string") accessor eastAsia: string | undefined;
  @field @holds("string") accessor cs: string | undefined;
  @field @holds("string") accessor asciiTheme: string | undefined;
  @field @holds("string") accessor hAnsiTheme: string | undefined;
  @field @holds("string") accessor eastAsiaTheme: string | undefined;
  @field @holds("string") accessor cstheme: string | undefined;

  /** The font that the run is shown in. As with colours, the theme comes first. */
  get value(): string | undefined {
    return (
      this.#fromTheme(this.hAnsiTheme) || this.hAnsi || this.#fromTheme(this.asciiTheme) || this.ascii || undefined
    );
  }

  #fromTheme(role: string | undefined): string | undefined {
    return role && this.hasRoot ? this.root.theme?.getFont(role) : undefined;
  }
}
