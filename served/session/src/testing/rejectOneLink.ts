import { insertLink, revisionGroups, settleGroup } from "@zorvy/document-editor/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { openReviewer } from "./changesSeenBy.ts";
import { SharedText } from "./SharedText.ts";

/** What becomes of the links that two users make of one word at once, and whether it looks like a link after each step. */
const courses = [
  ["reject one, accept other", [true, true]],
  ["reject one, reject other", [true, false]],
  ["accept one, reject other", [true, true]],
] as const;

/** Returns where the word doesn't look like what it is. Its looks may come from either of the two. */
export async function rejectOneLink(): Promise<string[]> {
  const text = new SharedText(await documentPackage("<w:p><w:r><w:t>one two</w:t></w:r></w:p>"));
  const faults: string[] = [];
  for (const names of [
    ["Anna", "Boris"],
    ["Boris", "Anna"],
  ]) {
    for (const [course, expected] of courses) {
      const users = ["Anna", "Boris"].map((name) => {
        const user = openReviewer(text, name);
        user.edit("one [two]", () => insertLink({ url: `${name}.example` }));
        return user;
      });
      await text.meet(...users);
      for (const [index, step] of course.split(", ").entries()) {
        users[0]!.edit("", () => {
          const { groups } = revisionGroups;
          const group = groups.find(({ revisions: [first] }) => first!.author.name === names[index]);
          settleGroup(group!, step.startsWith("accept") ? "accept" : "reject");
        });
        await text.meet(...users);
        for (const user of users) {
          const body = user.run(() => user.editor.savedBody);
          const isLike = /<w:rStyle w:val="Hyperlink"\/>(<w:rPrChange((?!<w:t>).)*)?<\/w:rPr><w:t>two/.test(body);
          if (isLike !== expected[index]) faults.push(`${course} (${names.join()}), step ${index + 1}: ${isLike}`);
        }
      }
      for (const user of users) user.close();
      text.forget();
    }
  }
  return faults;
}
