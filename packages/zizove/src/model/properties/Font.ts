import { BasedNode } from "../../common/BasedNode.ts";
import { field } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";

/** The fonts of a run, one for each kind of script. Theme fonts are kept by their roles. */
@registerNodeType
export class Font extends BasedNode {
  static override _typeName: string | undefined = "Font";

  /** The script that characters of several scripts count to. */
  @field accessor hint: string | undefined;
  @field accessor ascii: string | undefined;
  @field accessor hAnsi: string | undefined;
  @field accessor eastAsia: string | undefined;
  @field accessor cs: string | undefined;
  @field accessor asciiTheme: string | undefined;
  @field accessor hAnsiTheme: string | undefined;
  @field accessor eastAsiaTheme: string | undefined;
  @field accessor cstheme: string | undefined;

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
