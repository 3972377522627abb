/*
 * Draws a name label at the carets of collaborators, for those that have just moved or are under
 * the pointer. Each label looks for its caret among the pages in sight and renders nothing when it
 * isn't there.
 */
import { documentView, OnPage } from "@zorvy/document-editor/view";
import { observer } from "@zorvy/signals/react";
import { collaboratorCarets } from "./CollaboratorCarets.ts";
import type { CollaboratorPlace } from "./CollaboratorPlace.ts";
import "./CaretNames.css";

/** Says whose a caret is, while it moves and when the pointer is at it. */
export const CaretNames = observer(() => {
  const { places, hovered } = collaboratorCarets;
  return places.map((place) =>
    place.hasMoved || place === hovered ? <CaretName key={place.collaborator.id} place={place} /> : null,
  );
});

const CaretName = observer(({ place }: { place: CollaboratorPlace }) => {
  const { builder, pages } = documentView;
  if (!builder || !pages) return null;
  const [first, last] = pages.inSight;
  // Both ends are included. The first page with a box for the caret wins, so a collaborator has
  // one label at most.
  for (let index = first; index <= last; index++) {
    const page = builder.pages[index];
    const box = page && place.caretBoxOn(page);
    if (!box) continue;
    const { name, color } = place.collaborator;
    return (
      <OnPage pageIndex={index} box={box} className="zrv-caret-name">
        <span style={{ background: color }}>{name}</span>
      </OnPage>
    );
  }
  return null;
});
