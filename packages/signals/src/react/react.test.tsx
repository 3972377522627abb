// @vitest-environment happy-dom
import { act, StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, it, vi } from "vitest";
import { Initable } from "../lifetimes/Initable.ts";
import { runInReactivity } from "../scopes/reactivity.ts";
import { service } from "../services/service.ts";
import { observable } from "../state/observable.ts";
import { type ArgumentCell, createInstanceHook } from "./createInstanceHook.ts";
import { observer } from "./index.ts";

// React warns about updates that are wrapped in `act` unless this global is true.
vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
const root = createRoot(document.body);
// Rendering null unmounts the components but keeps the root usable, which `render` needs in the
// next test.
afterEach(() => act(async () => root.render(null)));

class Page {
  @observable.ref accessor title = "old";
}

it("a component renders again when a field that it has read changes, unless the object is plain", async () => {
  // The second page is created while reactivity is off, and it stays plain for its whole life,
  // although it is read and changed outside that call.
  const pages = [new Page(), runInReactivity({ reactive: false }, () => new Page())];
  const Title = observer(({ page }: { page: Page }) => <i>{page.title}</i>);
  await act(async () =>
    root.render(
      <>
        <Title page={pages[0]!} />
        <Title page={pages[1]!} />
      </>,
    ),
  );
  // Both fields now hold "new". The second component still shows "old" because nothing told it to
  // render again.
  await act(async () => pages.forEach((page) => (page.title = "new")));
  expect(document.body.innerHTML).toBe("<i>new</i><i>old</i>");
});

it("each component has an instance that receives its props and is destroyed with it", async () => {
  const living = new Set<Store>();
  class Store extends Initable {
    constructor(readonly props: ArgumentCell<{ name: string }>) {
      super();
    }
    override init() {
      super.init();
      living.add(this);
      // Removing the instance on clean-up means that `living` holds exactly those that were
      // initialised and haven't ended.
      return () => living.delete(this);
    }
  }
  const useStore = createInstanceHook(Store);
  const Name = observer((props: { name: string }) => <b>{useStore(props).props.get().name}</b>);
  const render = (name: string) =>
    act(async () =>
      root.render(
        <StrictMode>
          <Name name={name} />
        </StrictMode>,
      ),
    );

  await render("a");
  const [first] = living;
  await render("b");
  // The same instance now yields "b": new props reach it through its cell, without a new
  // construction.
  expect([document.body.innerHTML, [...living]]).toEqual(["<b>b</b>", [first]]);
  // Even an empty rebuild increments `containerEpoch`. One instance is alive afterwards, but it is
  // no longer `first`.
  await act(async () => service.rebuild(() => {}));
  expect([living.size, living.has(first!)]).toEqual([1, false]);
  await act(async () => root.render(null));
  expect(living.size).toBe(0);
});
