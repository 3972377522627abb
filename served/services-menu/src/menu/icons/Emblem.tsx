/*
 * Draws a sheet with three lines of text on a shaded disc. It returns only the contents, so the
 * caller has to supply the `svg` element.
 */
import { useId } from "react";

/** The emblem of the operator's services, in a view box of 40 × 40. */
export function Emblem({ paper = "#FFF" }: { paper?: string }) {
  // Ids apply to the whole page, so a fixed one would be duplicated if the emblem were shown
  // twice.
  const light = useId();
  return (
    <>
      <radialGradient id={light} cx="0.3" cy="0.2" r="0.95">
        <stop stopColor="#8ab4ff" />
        <stop offset="0.55" stopColor="#2f5fd0" />
        <stop offset="1" stopColor="#1d3f99" />
      </radialGradient>
      <circle cx="20" cy="20" r="20" fill={`url(#${light})`} />
      <g strokeLinecap="round" strokeLinejoin="round">
        <path d="M13 9.5h9.5l5.5 5.5v15.5H13z" fill={paper} />
        <path d="M17 18.5h7M17 22.5h7M17 26.5h4" stroke="#2f5fd0" strokeWidth="2" />
      </g>
    </>
  );
}
