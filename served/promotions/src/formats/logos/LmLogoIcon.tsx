import { Emblem } from "@zorvy/services-menu";
import { memo } from "react";
import type { ThemeType } from "../../content/contexts.ts";

/** The name next to the emblem, and the size of the logo. */
const NAMES = {
  en: { name: "Lumoko Tandem", width: 246, height: 40 },
  ru: { name: "Лумоко Тандем", width: 245, height: 42 },
};
const INK = { light: "#000", dark: "#fff" };

/** The logo of the operator's services, with an emblem and the name. */
export const LmLogoIcon = memo(function LmLogoIcon(props: {
  lang: keyof typeof NAMES;
  themeType: ThemeType;
  className?: string;
}) {
  const { name, width, height } = NAMES[props.lang];
  const middle = height / 2;
  return (
    <svg className={props.className} viewBox={`0 0 ${width} ${height}`} fill="none" aria-hidden focusable="false">
      <g transform={`translate(0 ${middle - 20})`}>
        <Emblem />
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
