import { Button, NumberField, RadioGroup } from "@zorvy/design-system";
import { ActionRow, definePlugin } from "@zorvy/devtools/plugins";
import { editingSession } from "@zorvy/session-editor";
import { observable, reaction } from "@zorvy/signals";

const USUAL_DELAY = 100;

class Sending {
  @observable.ref accessor manualSending = false;
  @observable.ref accessor sendingDelay = USUAL_DELAY;

  /** The delay before edits are sent, in milliseconds. */
  get delay(): number {
    return this.manualSending ? Number.POSITIVE_INFINITY : this.sendingDelay;
  }
}

/**
 * Whether the edits of other users are being loaded, or will be as soon as the push channel is connected. After that,
 * the user's edits are sent once without the delay.
 */
function isCatchingUp(): boolean {
  const { push, sync } = editingSession;
  return !push.isConnected || !sync || sync.isCatchingUp;
}

/** Delays sending the user's edits, to test what happens if other users are faster. */
export const sendingDelayPlugin = definePlugin({
  id: "quarvel.commandBE",
  enablePolicy: "off",
  meta: { title: "Command Backend", description: "Когда правки уходят на сервер.", order: 215 },
  init({ addSettings, un }) {
    const sending = new Sending();
    reaction(
      () => [editingSession.sync, sending.delay] as const,
      ([sync, delay]) => {
        if (!sync) return;
        sync.sendingDelay = delay;
        sync.scheduleSending();
      },
    );
    un(() => {
      const { sync } = editingSession;
      if (!sync) return;
      sync.sendingDelay = USUAL_DELAY;
      sync.scheduleSending();
    });
    addSettings(() => (
      <>
        <RadioGroup
          label="Sending"
          isLabelHidden
          view="row"
          items={[
            { itemKey: "manual", label: "Manual sending" },
            { itemKey: "auto", label: "Auto sending" },
          ]}
          selectedKey={sending.manualSending ? "manual" : "auto"}
          onChange={(key) => (sending.manualSending = key === "manual")}
        />
        <ActionRow>
          {sending.manualSending ? (
            <Button onClick={() => editingSession.sync?.scheduleSending(0)}>Send</Button>
          ) : (
            <NumberField
              label="Sending delay"
              isLabelHidden
              testId="sending-delay-input"
              min={0}
              max={100_000}
              step={100}
              decimals={0}
              unit="ms"
              value={sending.sendingDelay}
              onChange={(delay) => (sending.sendingDelay = delay)}
            />
          )}
          <span role="status">
            Unsent: {editingSession.sync?.unconfirmedSize ?? 0}
            {isCatchingUp() && " (catching up)"}
          </span>
        </ActionRow>
      </>
    ));
  },
});
