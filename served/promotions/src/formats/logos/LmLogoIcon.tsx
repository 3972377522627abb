import { memo, useId } from "react";
import type { ThemeType } from "../../content/contexts.ts";

/** The name beside the emblem, and the room that it takes. */
const NAMES = {
  en: { name: "Lumoko Tandem", width: 246, height: 40 },
  ru: { name: "Лумоко Тандем", width: 245, height: 42 },
};
const INK = { light: "#000", dark: "#fff" };

/** The emblem of the services, a lit sheet, and their name. */
export const LmLogoIcon = memo(function LmLogoIcon(props: {
  lang: keyof typeof NAMES;
  themeType: ThemeType;
  className?: string;
}) {
  const light = useId();
  const { name, width, height } = NAMES[props.lang];
  const middle = height / 2;
  return (
    <svg className={props.className} viewBox={`0 0 ${width} ${height}`} fill="none" aria-hidden focusable="false">
      <radialGradient id={light} cx="0.3" cy="0.2" r="0.95">
        <stop stopColor="#8ab4ff" />
        <stop offset="0.55" stopColor="#2f5fd0" />
        <stop offset="1" stopColor="#1d3f99" />
      </radialGradient>
      <circle cx="20" cy={middle} r="20" fill={`url(#${light})`} />
      <g transform={`translate(0 ${middle - 20})`} strokeLinecap="round" strokeLinejoin="round">
        <path d="M13 9.5h9.5l5.5 5.5v15.5H13z" fill="#fff" />
        <path d="M17 18.5h7M17 22.5h7M17 26.5h4" stroke="#2f5fd0" strokeWidth="2" />
      </g>
      <text
        x="50"
        y={middle + 8.5}
        textLength={width - 52}
        lengthAdjust="spacingAndGlyphs"
        fill={INK[props.themeType]}
        fontSize="25"
        fontWeight="650"
      >
        {name}
      </text>
    </svg>
  );
});
