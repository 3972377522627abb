import type { Typed } from "@zorvy/xsd-types";
import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { ColorScheme } from "./ColorScheme.ts";

/** The colours and fonts that formatting can refer to by role. Everything except the colours is kept unchanged. */
@registerNodeType
export class DocumentTheme extends BasedNode {
  static override _typeName: string | undefined = "DocumentTheme";

  @field @hasType("string") accessor name: string | undefined;
  @nodeField(() => ColorScheme, { destroysReplaced: true }) accessor colorScheme: ColorScheme = new ColorScheme();

  /** Returns the width in pixels of a line that shapes refer to by number, starting at 1. */
  getLineWidth(line: number): number | undefined {
    const matrix: Typed<"a:CT_StyleMatrix"> | undefined = this.unsupported.themeElements?.fmtScheme;
    const properties = matrix?.lnStyleLst?.children[line - 1] as Typed<"a:CT_LineProperties"> | undefined;
    return properties?.w;
  }

  /** Returns the font family for a theme font: "minorHAnsi" for body text, "majorHAnsi" for headings. */
  getFont(role: string): string | undefined {
    const scheme: Typed<"a:CT_FontScheme"> | undefined = this.unsupported.themeElements?.fontScheme;
    const fonts = role.startsWith("major") ? scheme?.majorFont : scheme?.minorFont;
    const ofScript = role.endsWith("EastAsia") ? fonts?.ea : role.endsWith("Bidi") ? fonts?.cs : undefined;
    return ofScript?.typeface || fonts?.latin?.typeface || undefined;
  }
}
