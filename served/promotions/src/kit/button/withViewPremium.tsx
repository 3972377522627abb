import { withBemMod } from "../bem/withBemMod.ts";

/** Adds an animated background to a button with the view "premium". */
export const withViewPremium = withBemMod("Button2", { view: "premium" }, (Inner) => (props) => (
  <Inner
    {...props}
    addonBefore={
      <span className="Button2-Background" aria-hidden>
        <span className="Button2-Layer1" />
        <span className="Button2-Layer2" />
        <span className="Button2-Layer3" />
        {props.progress && <span className="Button2-LayerProgress" />}
      </span>
    }
  />
));
