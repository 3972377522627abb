import { type IconSize, resolveIconSize } from "@zorvy/design-system";
import type { SVGProps } from "react";
import { type Drawing, Icon, type IconProps } from "./Icon.tsx";

export type IconVariant = "solid" | "outline";

const PIXELS: Readonly<Record<IconSize, number>> = { lg: 32, md: 24, sm: 16, xs: 12 };

/** The width and height of the view box of all icons. */
const DRAWN_SIZE = 256;

interface FamilyProps extends Omit<IconProps, "icon"> {
  size?: IconSize;
  variant?: IconVariant;
}

/**
 * Creates a component for an icon in several sizes and variants. It renders nothing for missing ones.
 *
 *     const Mail = createIconFamily("Mail", { solid, outline }, ["md", "sm"]);
 */
export function createIconFamily(
  name: string,
  paths: { readonly [Variant in IconVariant]?: string },
  sizes: readonly IconSize[],
) {
  const artwork = new Map<string, Drawing>();
  for (const size of sizes) {
    for (const [variant, path] of Object.entries(paths)) artwork.set(keyOf(size, variant), draw(path, PIXELS[size]));
  }
  const defaultSize = sizes.includes("lg") ? "lg" : "md";
  const family = ({ size, variant = "solid", ...rest }: FamilyProps) => {
    const icon = artwork.get(keyOf(resolveIconSize(size, defaultSize), variant));
    return icon ? <Icon {...rest} icon={icon} /> : null;
  };
  return Object.assign(family, { displayName: `LmTandem${name}` });
}

const keyOf = (size: string, variant: string) => `size=${size},variant=${variant}`;

function draw(path: string, pixels: number): Drawing {
  return (props: SVGProps<SVGSVGElement>) => (
    <svg
      xmlns="http://www.w3.org/2000/svg"
      width={pixels}
      height={pixels}
      fill="none"
      viewBox={`0 0 ${pixels} ${pixels}`}
      aria-hidden
      {...props}
    >
      <path d={path} transform={`scale(${pixels / DRAWN_SIZE})`} fill="currentColor" />
    </svg>
  );
}
