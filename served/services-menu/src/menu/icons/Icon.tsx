import { lazyComponent } from "@zorvy/editor-shared";
import { type FunctionComponent, type ReactElement, type SVGProps, useId } from "react";
import { pictureAddress } from "../../addresses/webAddress.ts";
import { GradientMaskSvg, gradients } from "./GradientMaskSvg.tsx";
import "./Icon.css";

// What cleans them is large, and most menus don't need it.
const ForeignShapes = lazyComponent(() => import("./ForeignShapes.tsx"), "ForeignShapes");

/** One drawing of many in a file or in the page. */
interface SpriteSymbol {
  readonly id: string;
  readonly url?: string;
  readonly viewBox?: string;
}

/** A function that returns an `svg` element with these properties, and uses no hooks: it is asked for its view box. */
export type Drawing = FunctionComponent<SVGProps<SVGSVGElement>> & { defaultProps?: { viewBox?: string } };

/** Markup, the address of a picture, a symbol, a component, or a module with one of these. */
export type IconSource = string | SpriteSymbol | Drawing | { readonly default: IconSource };

export interface IconProps extends SVGProps<SVGSVGElement> {
  icon: IconSource;
  testId?: string | undefined;
  /** What a screen reader says. Without it the icon is nothing to it. */
  label?: string | undefined;
  gradient?: keyof typeof gradients | undefined;
}

/** Returns whether a text can be shown as an icon: it comes from outside. */
export function isIcon(text: string): boolean {
  return isMarkup(text) || pictureAddress(text) !== undefined;
}

/** Draws a pictogram from whatever form it has, in the colour of the text around it or in a gradient. */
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
  const src = pictureAddress(address);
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
  if (typeof icon === "string") return <ForeignShapes markup={icon} />;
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
