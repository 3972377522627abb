import type { SVGProps } from "react";
import { Emblem } from "./Emblem.tsx";
import { type Drawing, Icon, type IconProps } from "./Icon.tsx";

const drawing =
  (paper: string): Drawing =>
  (props: SVGProps<SVGSVGElement>) => (
    <svg viewBox="0 0 40 40" aria-hidden {...props}>
      <Emblem paper={paper} />
    </svg>
  );

const logos: ReadonlyMap<string, Drawing> = new Map([
  ["light", drawing("#FFF")],
  ["dark", drawing("#E6ECF8")],
]);

/** The emblem for a theme, which is "light" or "dark". Renders nothing for others. */
export function LogoLmTandemShort({ theme, ...rest }: { theme: string } & Omit<IconProps, "icon">) {
  const icon = logos.get(theme);
  return icon ? <Icon {...rest} icon={icon} /> : null;
}

/** The emblem for the theme of the page. */
export function ShortFamilyLogo({ className }: { className?: string }) {
  const theme = getComputedStyle(document.documentElement).colorScheme === "dark" ? "dark" : "light";
  return (
    <div className={className}>
      <LogoLmTandemShort theme={theme} />
    </div>
  );
}
