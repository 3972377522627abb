import { isMacOS } from "@zorvy/editor-shared";
import { Initable, service } from "@zorvy/signals";
import { type HitTarget, isPrimaryModifier } from "../selection/pointer/HitTarget.ts";
import { pointerInput } from "../selection/pointer/PointerInput.ts";
import { documentView } from "../view/DocumentView.ts";
import { addressOf, followLink } from "./followLink.ts";
import { type LinkTarget, linkTargetAt } from "./linksAt.ts";
import { t } from "./messages.ts";

/** Follows links, and the entries of tables of contents, on Ctrl+click. */
export class LinkPointer extends Initable {
  override init(): void {
    super.init();
    this.onDestroy(
      pointerInput.addTool({
        order: 5,
        cursorAt: (hit) => (followableTargetAt(hit) ? "pointer" : undefined),
        press(hit) {
          const target = hit.originalEvent.button === 0 ? followableTargetAt(hit) : undefined;
          return target && { click: () => followLink(target) };
        },
      }),
    );
    // The text of a link can be misleading, so the tooltip shows its target.
    pointerInput.onHover((hit) => {
      const target = hit && targetOf(hit);
      const lines = target ? [addressOf(target), t("hint", { key: isMacOS ? "⌘" : "Ctrl" })] : [];
      documentView.pages!.element.title = lines.filter(Boolean).join("\n");
    });
  }
}

export const linkPointer = service(LinkPointer);

function followableTargetAt(hit: HitTarget): LinkTarget | undefined {
  return isPrimaryModifier(hit.originalEvent) ? targetOf(hit) : undefined;
}

function targetOf({ modelNode }: HitTarget): LinkTarget | undefined {
  return modelNode && linkTargetAt(modelNode);
}
