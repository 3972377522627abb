import type { Typed } from "@zorvy/xsd-types";
import { BasedNode } from "../../common/BasedNode.ts";
import { field, holds, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { ColorScheme } from "./ColorScheme.ts";

/** The colours and fonts that formatting can name by their role. All but the colours is kept as it was read. */
@registerNodeType
export class DocumentTheme extends BasedNode {
  static override _typeName: string | undefined = "DocumentTheme";

  @field @holds("string") accessor name: string | undefined;
  @nodeField(() => ColorScheme, { destroysReplaced: true }) accessor colorScheme: ColorScheme = new ColorScheme();

  /** Returns the width of a line that shapes refer to by its number, counted from 1, in pixels. */
  getLineWidth(line: number): number | undefined {
    const matrix: Typed<"a:CT_StyleMatrix"> | undefined = this.unsupported.themeElements?.fmtScheme;
    const properties = matrix?.lnStyleLst?.children[line - 1] as Typed<"a:CT_LineProperties"> | undefined;
    return properties?.w;
  }

  /**
   * The family that a run means by a theme font: "minorHAnsi" is that of ordinary text, "majorHAnsi" that of headings.
   */
  getFont(role: string): string | undefined {
    const scheme: Typed<"a:CT_FontScheme"> | undefined = this.unsupported.themeElements?.fontScheme;
    const fonts = role.startsWith("major") ? scheme?.majorFont : scheme?.minorFont;
    const ofScript = role.endsWith("EastAsia") ? fonts?.ea : role.endsWith("Bidi") ? fonts?.cs : undefined;
    return ofScript?.typeface || fonts?.latin?.typeface || undefined;
  }
}
