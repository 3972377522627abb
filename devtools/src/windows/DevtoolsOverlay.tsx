/*
 * Joins the host's window specs with their states from `floatingWindows` and draws what follows
 * from them. Open windows are mounted even while hidden, and the hidden ones also get a handle at
 * their edge. Each window, open or not, has a launcher that activates it. As an observer, the
 * component renders again when a state it has read changes.
 */
import { Tooltip } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { devtools } from "../host/DevtoolsHost.ts";
import { DevtoolsWindow } from "./DevtoolsWindow.tsx";
import { floatingWindows } from "./FloatingWindows.ts";
import { HiddenWindows } from "./HiddenWindows.tsx";
import "./edges.css";
import "./windows.css";

/** Shows the tool windows and the buttons that open them. */
export const DevtoolsOverlay = observer(() => {
  // A spec without a state yet is skipped here.
  const windows = devtools.windows().flatMap((spec) => {
    const state = floatingWindows.get(spec.id);
    return state ? [{ spec, state }] : [];
  });
  const open = windows.filter(({ state }) => state.isOpen);
  // A floating window has the dock side "float", which equals no edge, so it gets no handle.
  const hidden = (edge: string) => open.filter(({ state }) => state.isHidden && state.dockSide === edge);
  // Windows docked at the right all start from that edge, so the launchers move by the widest one
  // and not by the sum: widths of 360 and 500 give 500. Without such a window the 0 keeps
  // `Math.max` from returning -Infinity.
  const atRight = open.filter(({ state }) => !state.isHidden && state.dockSide === "right");
  /** The width of the windows docked at the right edge. The launchers are placed beside them. */
  const right = Math.max(0, ...atRight.map(({ state }) => Number(state.style.width)));
  return (
    <>
      {open.map(({ spec, state }) => (
        <DevtoolsWindow key={spec.id} spec={spec} state={state} />
      ))}
      {open.map(
        ({ spec, state }) =>
          state.nextEdge && (
            <div key={spec.id} className="zrv-devtools-preview" style={state.dockedStyle(state.nextEdge)} />
          ),
      )}
      {(["left", "right", "top", "bottom"] as const).map((edge) => (
        <HiddenWindows key={edge} edge={edge} windows={hidden(edge).map(({ spec }) => spec)} />
      ))}
      <div className="zrv-devtools-launchers" style={{ right }}>
        {windows.map(({ spec: { id, title, icon }, state }) => (
          <Tooltip key={id} content={title} placement="left">
            <button
              type="button"
              className="zrv-devtools-edge-button"
              aria-label={title}
              inert={state.isOpen}
              onClick={() => floatingWindows.activate(state)}
            >
              {icon}
            </button>
          </Tooltip>
        ))}
      </div>
    </>
  );
});
