import { settleSelection, typeText } from "@zorvy/document-editor/testing";
import { Dice } from "@zorvy/utils/testing";
import type { SharedText } from "./SharedText.ts";

/**
 * Lets one user write on at the end of a paragraph, a letter at a time, while another one accepts the first words. They hear of each other
 * at different moments each time. Returns all texts that come out.
 */
export async function writeOnWhileAccepted(text: SharedText): Promise<Set<string>> {
  const texts = new Set<string>();
  for (let seed = 0; seed < 100; seed++) {
    const dice = new Dice(seed);
    const users = [text.open(), text.open()] as const;
    const [anna, boris] = users;
    anna.edit("jkl|¶", () => typeText("AB"));
    await text.meet(anna, boris);
    const [letters, acceptedAt] = ["CD\nEF", dice.below(5)];
    for (const [index, letter] of [...letters].entries()) {
      anna.edit("", () => typeText(letter));
      if (index === acceptedAt) boris.edit("jkl[AB]", () => settleSelection("accept"));
      for (let count = dice.below(4); count > 0; count--) {
        const user = dice.pick(users);
        if (dice.below(2)) await user.receive();
        else await user.synchronize();
      }
    }
    await text.meet(...users);
    for (const user of users) {
      texts.add(user.text);
      user.close();
    }
    text.forget();
  }
  return texts;
}
