import { lazyComponent } from "@zorvy/editor-shared";
import { type FunctionComponent, type ReactElement, type SVGProps, useId } from "react";
import { parsePictureUrl } from "../../addresses/parseWebUrl.ts";
import { GradientMaskSvg, gradients } from "./GradientMaskSvg.tsx";
import "./Icon.css";

// Loaded on first use: the sanitiser is large, and most menus don't need it.
const UntrustedSvgShapes = lazyComponent(() => import("./UntrustedSvgShapes.tsx"), "UntrustedSvgShapes");

/** A symbol in a sprite, which is either a file or in the page. */
interface SpriteSymbol {
  readonly id: string;
  readonly url?: string;
  readonly viewBox?: string;
}

/**
 * A component that renders an `svg` element with these props. It must not use hooks, because it is also called to read
 * its view box.
 */
export type Drawing = FunctionComponent<SVGProps<SVGSVGElement>> & { defaultProps?: { viewBox?: string } };

/** SVG markup, the address of a picture, a symbol, a component, or a module that exports one of these. */
export type IconSource = string | SpriteSymbol | Drawing | { readonly default: IconSource };

export interface IconProps extends SVGProps<SVGSVGElement> {
  icon: IconSource;
  testId?: string | undefined;
  /** The accessible name. Without it, the icon is hidden from screen readers. */
  label?: string | undefined;
  gradient?: keyof typeof gradients | undefined;
}

/** Returns whether an untrusted string can be shown as an icon. */
export function isIcon(text: string): boolean {
  return isMarkup(text) || parsePictureUrl(text) !== undefined;
}

/** An icon from any source, in the colour of the text or with a gradient. */
export function Icon({ icon, label, ...rest }: IconProps) {
  return (
    <>
      {typeof icon === "object" && "default" in icon ? (
        <Icon {...rest} icon={icon.default} />
      ) : typeof icon === "string" && !isMarkup(icon) ? (
        <Picture {...rest} address={icon} />
      ) : (
        <Pictogram {...rest} icon={icon} />
      )}
      {label && <span className="zrv-icon-label">{label}</span>}
    </>
  );
}
Icon.displayName = "Icon";

function Picture({ address, className, testId }: { address: string } & Omit<IconProps, "icon">) {
  const src = parsePictureUrl(address);
  return (
    src && <img src={src} className={className} data-testid={testId} alt="" aria-hidden referrerPolicy="no-referrer" />
  );
}

function Pictogram({
  icon,
  testId,
  gradient,
  ...rest
}: IconProps & { icon: Exclude<IconSource, { default: unknown }> }) {
  const elementId = useId();
  const viewBox = viewBoxOf(icon);
  const [, , width, height] = viewBox?.trim().split(/\s*,\s*|\s+/) ?? [];
  const drawing = {
    xmlns: "http://www.w3.org/2000/svg",
    focusable: "false",
    fill: "none",
    "data-testid": testId,
    ...(viewBox && { viewBox, width, height }),
    ...rest,
  } as const;
  const content = contentOf(icon);
  if (!gradient)
    return (
      <svg aria-hidden {...drawing}>
        {content}
      </svg>
    );
  return (
    <GradientMaskSvg {...drawing} elementId={elementId} gradient={gradients[gradient]}>
      {content}
    </GradientMaskSvg>
  );
}

function contentOf(icon: string | SpriteSymbol | Drawing): ReactElement {
  if (typeof icon === "string") return <UntrustedSvgShapes markup={icon} />;
  if (typeof icon === "object") return <use href={icon.url ?? `#${icon.id}`} fill="currentColor" />;
  const Content = icon;
  return <Content width={undefined} height={undefined} />;
}

function viewBoxOf(icon: string | SpriteSymbol | Drawing): string | undefined {
  if (typeof icon === "string") return icon.match(/\sviewBox=(["']?)([\d\s,-]+)\1/)?.[2];
  if (typeof icon === "object") return icon.viewBox;
  return icon.defaultProps?.viewBox ?? (icon({}) as ReactElement<{ viewBox?: string }> | null)?.props.viewBox;
}

function isMarkup(text: string): boolean {
  return /<svg[\s/>]/i.test(text);
}
