import { documentView, OnPage } from "@zorvy/document-editor/view";
import { viewport } from "@zorvy/graphics";
import { observer } from "@zorvy/signals/react";
import { collaboratorCarets } from "./CollaboratorCarets.ts";
import type { CollaboratorPlace } from "./CollaboratorPlace.ts";
import "./CaretNames.css";

/** The longest name, in pixels. */
const WIDTH = 180;

/** Says whose a caret is when it has come to a paragraph, and while the pointer is at it. */
export const CaretNames = observer(() => {
  const { places, hovered } = collaboratorCarets;
  return places.map((place) =>
    place.hasCome || place === hovered ? <CaretName key={place.collaborator.id} place={place} /> : null,
  );
});

const CaretName = observer(({ place }: { place: CollaboratorPlace }) => {
  const { builder, pages } = documentView;
  if (!builder || !pages) return null;
  const [first, last] = pages.inSight;
  for (let index = first; index <= last; index++) {
    const page = builder.pages[index];
    const box = page && place.caretBoxOn(page);
    if (!box) continue;
    const { name, color } = place.collaborator;
    // Beyond the page it would make the pages scroll.
    const isAtEdge = (page.width - box.x) * viewport.zoom.value < WIDTH;
    return (
      <OnPage pageIndex={index} box={box} className="zrv-caret-name" data-side={isAtEdge ? "left" : "right"}>
        <span style={{ background: color, maxWidth: WIDTH }}>{name}</span>
      </OnPage>
    );
  }
  return null;
});
