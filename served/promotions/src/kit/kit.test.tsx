/*
 * Checks the kit mainly by rendering components to static markup and comparing the string. Such a
 * rendering runs no effects and attaches no references, so references, z-indexes and the page
 * theme are tested by calling their functions directly. The last two of these keep state between
 * calls, which makes the order of the calls within their tests significant.
 */
import { createRef } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { expect, it, vi } from "vitest";
import { classnames } from "./bem/classnames.ts";
import { cn } from "./bem/cn.ts";
import { compose, composeU } from "./bem/compose.ts";
import { configureRootTheme } from "./bem/configureRootTheme.ts";
import { type AnyComponent, createClassNameModifier, withBemMod } from "./bem/withBemMod.ts";
import { Button } from "./button/Button.tsx";
import { isKeyCode } from "./button/Keys.ts";
import { Icon } from "./Icon.tsx";
import { Image } from "./Image.tsx";
import { Link } from "./Link.tsx";
import { Corner, MessageBox } from "./MessageBox.tsx";
import { Popup } from "./Popup.tsx";
import { Registry } from "./registry/Registry.ts";
import { mergeAllRefs } from "./registry/references.ts";
import { useRegistry, withRegistry } from "./registry/withRegistry.ts";
import { Text } from "./Text.tsx";
import { captureZIndex, releaseZIndex } from "./useZIndex.ts";

const draw = (Part: AnyComponent, props: object = {}) => renderToStaticMarkup(<Part {...props} />);

it("cn creates the class names of blocks, elements and modifiers", () => {
  const name = cn("Block");
  expect([name(), name({ open: true, size: "m", view: undefined, off: false }, ["a", undefined, "b"])]).toEqual([
    "Block",
    "Block Block_open Block_size_m a b",
  ]);
  // A list as the second argument is taken as further class names instead of modifiers, and null
  // as the first argument stands for the block itself.
  expect([name(null, ["a"]), name("Icon", { side: "left" }), name("Text", null, ["a"]), name("Box", ["a"])]).toEqual([
    "Block a",
    "Block-Icon Block-Icon_side_left",
    "Block-Text a",
    "Block-Box a",
  ]);
  // The space at the end of "b c " would yield an empty name if `classnames` didn't filter it out.
  expect(classnames("a b", undefined, "b c ")).toBe("a b c");
});

/**
 * Prints the props that it receives, so that the tests can see which ones the wrappers pass on.
 * `JSON.stringify` omits undefined ones.
 */
const Base: AnyComponent = ({ className, ...rest }) => (
  <p className={cn("Block")(null, [className])}>{JSON.stringify(rest)}</p>
);
/**
 * Renders the registry's entry as it is, so plain strings can serve as parts.
 */
const Block: AnyComponent = () => useRegistry("Block").Tail;

it("wrappers add modifiers by property, and compose combines simple ones around the others", () => {
  // The `enhance` function makes this wrapper a non-simple one, so `compose` places it inside the
  // combined class name wrappers although it is listed first.
  const withLink = withBemMod("Block", { type: "link" }, (Inner) => (props) => (
    <a href="/">
      <Inner {...props} type={undefined} />
    </a>
  ));
  const sizes = composeU(withBemMod("Block", { size: "s" }), withBemMod("Block", { size: "m" }));
  const Part = compose(
    withLink,
    createClassNameModifier("Block", { open: true }),
    withBemMod("Block", { size: "m" }),
  )(Base);
  // The combined wrapper passes on "Block Block_open Block_size_m" and removes `open`. `withLink`
  // then puts its own class name in front and leaves out "Block", which `Base` adds again.
  expect(draw(Part, { size: "m", open: true, type: "link" })).toBe(
    `<a href="/"><p class="Block Block_type_link Block_open Block_size_m">{&quot;size&quot;:&quot;m&quot;}</p></a>`,
  );
  // "xl" matches no wrapper, so it is passed on without a class name, while `open` is removed even
  // if it is false. "Block" appears twice because `Base`, unlike `BaseButton`, doesn't remove
  // duplicates.
  expect(draw(Part, { size: "xl", open: false })).toBe(`<p class="Block Block">{&quot;size&quot;:&quot;xl&quot;}</p>`);
  expect(draw(sizes(Base), { size: "s" })).toContain("Block_size_s");
  // The value "*" matches any view that is set, but adds no class name of its own.
  expect(draw(withBemMod("Block", { view: "*" })(Base), { view: "any", className: "a" })).toContain(`class="Block a"`);
  // Without wrappers, the component itself is returned, not a copy or a new layer.
  expect(compose()(Base)).toBe(Base);
});

it("an outer registry can replace or extend the parts of a block", () => {
  const inner = (overridable: boolean) => withRegistry(new Registry({ id: "Block", overridable }).set("Tail", "inner"));
  // The outer registry wraps a component that already has an inner one with the same id. The
  // expected results show which of the two wins.
  const around = (registry: Registry<any>, overridable = true) =>
    draw(withRegistry(registry)(inner(overridable)(Block)));
  // Creates a new registry for each case, so that no case sees the entries of another.
  const outer = () => new Registry<any>({ id: "Block" });
  expect(around(outer().set("Tail", "outer"))).toBe("outer");
  expect(around(outer().set("Tail", "outer"), false)).toBe("inner");
  const twice = outer()
    .extends("Tail", (tail) => `${tail}, longer`)
    .merge(outer().extends("Tail", (tail) => `${tail}, red`));
  // Both extensions apply to the inner part, in the order in which they were merged.
  expect(around(twice)).toBe("inner, longer, red");
  const framed = new Registry<any>({ id: "Popup2" }).extends("Tail", (Tail) => (props: object) => (
    <b>
      <Tail {...props} />
    </b>
  ));
  // The server renderer doesn't support portals, so the popup has to be rendered in place.
  expect(draw(withRegistry(framed)(Popup), { visible: true, hasTail: true, scope: "inplace" })).toContain("<b><svg");
});

it("mergeAllRefs updates references of both kinds", () => {
  // Covers an object and a callback. The undefined between them below stands for a reference that
  // the caller has left out.
  const [record, told] = [createRef<string>(), [] as unknown[]];
  mergeAllRefs<string>(record, undefined, (value) => void told.push(value))("element");
  expect([record.current, told]).toEqual(["element", ["element"]]);
});

// Each row has a name, a function that creates the element, and a pattern for the markup.
// Lookaheads such as `(?=.* href="\/a")` accept attributes in any order, and negative ones check
// that something is absent. The order of class names does matter: an inner wrapper puts its own in
// front, so in `Button` the pin comes before the size.
it.each([
  [
    "a link to another site",
    () => <Link href="/a" target="_blank" rel="external" theme="strong" />,
    /^<a href="\/a" target="_blank" rel="external noopener" class="Link Link_theme_strong"/,
  ],
  ["a disabled link", () => <Link disabled tabIndex={0} />, /^<span aria-disabled="true" tabindex="-1"/],
  [
    "a button that is a link",
    () => <Button type="link" url="/a" size="xl" pin="circle-circle" data-test-id="a" />,
    /^<a(?=.* data-test-id="a")(?=.* href="\/a").*Button2_pin_circle-circle Button2_size_xl/,
  ],
  [
    "a disabled button that is a link",
    () => <Button type="link" url="/a" disabled />,
    /^<a(?!.* href)(?=.* tabindex="-1").* aria-disabled="true"/i,
  ],
  [
    "a button with a progress indicator",
    () => <Button view="premium" progress />,
    /^<button(?!.*aria-disabled)(?=.* disabled="").* aria-busy="true".*Button2-LayerProgress/,
  ],
  [
    "a button with icons and a number",
    () => (
      <Button iconLeft={(name) => <i className={name} />} iconRight={(name) => <i className={name} />}>
        {0}
      </Button>
    ),
    /Button2-Icon_side_left.*Button2-Icon_side_right.*<span class="Button2-Text">0</,
  ],
  [
    "a button with only an icon and an unsupported view",
    () => <Button view="danger" icon={(name) => <i className={name} />} checked />,
    /^(?!.*_view_)<button.*Button2_checked.*aria-pressed="true".*><i class="Button2-Icon"><\/i><\/button>$/,
  ],
  ["text that ends with an ellipsis", () => <Text overflow="ellipsis" maxLines={2} />, /-webkit-line-clamp:2/],
  ["lines that fade out", () => <Text overflow="fade" maxLines={3} />, /max-height:3lh/],
  ["one line that fades out", () => <Text overflow="fade" />, /white-space:nowrap/],
  [
    "a message with a close button",
    () => <MessageBox onClose={() => {}} actions="OK" hasTail />,
    /MessageBox_layout_plain MessageBox_hasClose.*MessageBox-Tail.*aria-label="Закрыть".*MessageBox-Buttons/,
  ],
  [
    "a message without a close button",
    () => <MessageBox hasClose corner={<Corner side="top-right" width={50} />} />,
    /^(?!.*hasClose).*width:50px;height:50px;right:-16px;top:-16px/,
  ],
  ["a built-in icon", () => <Icon glyph="type-cross" size="xs" />, /Icon_hasGlyph.*<svg width="10" height="10"/],
  ["an icon of the web page", () => <Icon glyph="type-check-Tandem" />, /Icon_hasGlyph.*<svg[^>]*Icon-Glyph/],
  ["a picture as an icon", () => <Icon url="https://a.example/b" />, /url\(&quot;https:\/\/a\.example\/b&quot;\)/],
  [
    "a picture for high-resolution screens",
    () => <Image src2x="https://a.example/b" ariaLabel="A" />,
    /srcSet="https:\/\/a\.example\/b 2x".*aria-hidden="false" aria-label="A"/,
  ],
])("the markup of %s is correct", (_, drawPart, drawn) => {
  expect(renderToStaticMarkup(drawPart())).toMatch(drawn);
});

it("a new window is above those of the same and lower levels", () => {
  // The numbers require that nothing holds a z-index at these levels yet, so a test added above
  // has to release what it captures.
  const first = captureZIndex(1);
  expect([first, captureZIndex(1), captureZIndex(0)]).toEqual([2001, 2002, 1001]);
  releaseZIndex(1, first);
  // 2001 is free again, but 2002 is still in use, so the next window gets 2003 instead of filling
  // the gap.
  expect(captureZIndex(1)).toBe(2003);
  releaseZIndex(1, 2003);
  // Once 2003 is released, 2002 is the highest again, and 2003 is given out a second time.
  expect(captureZIndex(1)).toBe(2003);
});

it("setting a theme for the page removes the previous one", () => {
  const body = { className: "page" };
  const theme = { color: "dark" };
  // Without a `window`, this call returns before it changes anything.
  configureRootTheme({ theme });
  // `canUseDOM` looks for `createElement` in `window.document`, but the theme is set through the
  // global `document`, so both need a stub.
  vi.stubGlobal("window", { document: { createElement() {} } });
  vi.stubGlobal("document", { body });
  configureRootTheme({ theme });
  // Removes "Theme Theme_color_dark", which the previous call added, and keeps "page", which
  // doesn't belong to the theme.
  configureRootTheme({ theme: { color: "light" } });
  expect(body.className).toBe("page Theme Theme_color_light");
  // Null, for example from an element that wasn't found, is an error, whereas a missing `root`
  // means the body. The text only has to be part of the message.
  expect(() => configureRootTheme({ theme, root: null })).toThrow("Значение в root не является DOM-элементом");
  vi.unstubAllGlobals();
});

it("isKeyCode accepts names and codes", () => {
  // 32 is found by its name and 13 by its code. 27 is neither Space nor 13.
  expect([isKeyCode(32, ["SPACE"]), isKeyCode(13, [13]), isKeyCode(27, ["SPACE", 13])]).toEqual([true, true, false]);
});
