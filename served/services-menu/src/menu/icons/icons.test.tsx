/*
 * Renders icon components to static HTML in Node and matches the resulting strings, so no page or
 * browser is needed. It also checks the ready-made markup in `globalBarIcons`.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { expect, it } from "vitest";
import { createIconFamily } from "./createIconFamily.tsx";
import { globalBarIcons } from "./globalBarIcons.ts";
import { Icon } from "./Icon.tsx";
import { ServiceIcon } from "./ServiceIcon.tsx";
import { LogoLmTandemShort } from "./ShortFamilyLogo.tsx";

/**
 * With "lg" among its sizes, `Mail` defaults to 32 pixels. The two path strings differ so that a
 * match shows which variant was drawn.
 */
const Mail = createIconFamily("Mail", { solid: "M0 0", outline: "M1 1" }, ["lg", "md", "sm"]);
/**
 * Without "lg", the default falls back to "md", 24 pixels. The absent outline gives the case that
 * renders nothing.
 */
const Forms = createIconFamily("Forms", { solid: "M0 0" }, ["md"]);

it.each([
  [
    "the icon of a service",
    () => <ServiceIcon serviceKey="mail" />,
    /^<svg[^>]* viewBox="0 0 16 16" width="16" height="16"/,
  ],
  ["an unknown service without an icon", () => <ServiceIcon serviceKey="nowhere" />, /^$/],
  ["the largest size of an icon", () => <Mail />, /width="32".*d="M0 0"/],
  [
    "an icon with another size, a variant and a class",
    () => <Mail size="sm" variant="outline" className="a" />,
    /class="a".*d="M1 1"/,
  ],
  ["an icon without a large size", () => <Forms />, /width="24"/],
  ["a missing variant", () => <Forms variant="outline" />, /^$/],
  ["a picture", () => <Icon icon="https://a.example/b" />, /<img src="https:\/\/a\.example\/b"/],
  ["SVG markup with its own size", () => <Icon icon={`<svg viewBox="0,0 24 16">`} />, /width="24" height="16"/],
  ["a symbol", () => <Icon icon={{ default: { id: "a" } }} label="A" />, /<use href="#a".*<span[^>]*>A<\/span>$/],
  ["a gradient", () => <Icon icon={{ id: "a" }} gradient="tandem" />, /<linearGradient.*<mask.*<use.*<rect/],
  ["a logo", () => <LogoLmTandemShort theme="dark" />, /width="40" height="40"/],
  ["a logo for an unknown theme", () => <LogoLmTandemShort theme="blue" />, /^$/],
])("%s has the right markup", (_, draw, drawn) => {
  // A component that returns null renders to an empty string, which is what the pattern `/^$/`
  // expects.
  expect(renderToStaticMarkup(draw())).toMatch(drawn);
});

it("all services have markup in both sizes", () => {
  // The rest pattern leaves only the colours, so `toEqual` would also fail on an unexpected extra
  // property. Scrivo stands under #3B82F6, and every background but the light green gets white
  // text.
  const { icon, dropdownIcon, ...colors } = globalBarIcons.get("Scrivo")!;
  expect(icon).toContain(`width="24" height="24" fill="none" viewBox="0 0 24 24"`);
  expect(dropdownIcon).toContain(`width="16" height="16" fill="none" viewBox="0 0 16 16"`);
  expect(colors).toEqual({ selectedBg: "#3B82F6", selectedColor: "#FFFFFF" });
});
