import type { SVGProps } from "react";

/** Colours with their offsets. */
export type Gradient = readonly (readonly [offset: string, color: string])[];

/** The gradients that icons can use. */
export const gradients = {
  tandem: [
    ["0%", "#8AB4FF"],
    ["55%", "#2F5FD0"],
    ["100%", "#1D3F99"],
  ],
  assistant: [
    ["0%", "#8B5CF6"],
    ["100%", "#3B82F6"],
  ],
} satisfies Readonly<Record<string, Gradient>>;

/** Shows a gradient in the shape of its children, which have to be white. */
export function GradientMaskSvg({
  elementId,
  gradient,
  children,
  ...rest
}: SVGProps<SVGSVGElement> & { elementId: string; gradient?: Gradient | undefined }) {
  const [gradientId, maskId] = [`${elementId}-gradient`, `${elementId}-mask`];
  return (
    <svg aria-hidden {...rest} color="white">
      {gradient && (
        <defs>
          <linearGradient id={gradientId} x1="0%" y1="0%" x2="100%" y2="100%" gradientUnits="userSpaceOnUse">
            {gradient.map(([offset, color]) => (
              <stop key={offset} offset={offset} stopColor={color} />
            ))}
          </linearGradient>
        </defs>
      )}
      <mask id={maskId}>{children}</mask>
      <rect width="100%" height="100%" fill={`url(#${gradientId})`} mask={`url(#${maskId})`} />
    </svg>
  );
}
