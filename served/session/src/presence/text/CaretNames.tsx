import { documentView, OnPage } from "@zorvy/document-editor/view";
import { viewport } from "@zorvy/graphics";
import { observer } from "@zorvy/signals/react";
import { collaboratorCarets } from "./CollaboratorCarets.ts";
import type { CollaboratorSelection } from "./CollaboratorSelection.ts";
import "./CaretNames.css";

/** The maximum width of a name, in pixels. */
const WIDTH = 180;

/**
 * Shows the name of another user at their caret after it has moved to another paragraph, and while the pointer is over
 * it.
 */
export const CaretNames = observer(() => {
  const { places, hovered } = collaboratorCarets;
  return places.map((place) =>
    place.isNameShown || place === hovered ? <CaretName key={place.collaborator.id} place={place} /> : null,
  );
});

const CaretName = observer(({ place }: { place: CollaboratorSelection }) => {
  const { builder, pages } = documentView;
  if (!builder || !pages) return null;
  const [first, last] = pages.visiblePages;
  for (let index = first; index <= last; index++) {
    const page = builder.pages[index];
    const box = page && place.caretBoxOn(page);
    if (!box) continue;
    const { name, color } = place.collaborator;
    // A name beyond the edge of the page would make the document scroll horizontally.
    const isAtEdge = (page.width - box.x) * viewport.zoom.value < WIDTH;
    return (
      <OnPage pageIndex={index} box={box} className="zrv-caret-name" data-side={isAtEdge ? "left" : "right"}>
        <span style={{ background: color, maxWidth: WIDTH }}>{name}</span>
      </OnPage>
    );
  }
  return null;
});
