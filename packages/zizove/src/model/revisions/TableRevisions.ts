import { AtomMap } from "@zorvy/signals";
import { anyOfIdentities } from "../../common/Identity.ts";
import { TableCellIdentity, TableIdentity, TableRowIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { findAncestor } from "../../common/walk.ts";
import { ChangeRevisionNode } from "./ChangeRevisionNode.ts";
import type { RevisionNode } from "./RevisionNode.ts";

const TablePartKind = anyOfIdentities(TableIdentity, TableRowIdentity, TableCellIdentity);

interface RevisionsOfTable {
  readonly all: Set<RevisionNode>;
  /** The changes of properties of the table itself, or of its cells. */
  readonly props: Set<RevisionNode>;
}

/** The revisions of tables, rows and cells, by table. */
export class TableRevisions {
  readonly #byTable = new AtomMap<ModelTreeNode, RevisionsOfTable>();
  readonly #tables = new WeakMap<RevisionNode, ModelTreeNode>();

  add(revision: RevisionNode): void {
    const node = revision.getTreeNode();
    const table = TablePartKind.is(node) ? findAncestor(node, TableIdentity.is) : undefined;
    if (!table) return;
    this.#tables.set(revision, table);
    const known = this.#byTable.get(table) ?? { all: new Set(), props: new Set() };
    known.all.add(revision);
    if (isPropertyChange(revision)) known.props.add(revision);
    this.#byTable.set(table, known);
  }

  remove(revision: RevisionNode): void {
    const table = this.#tables.get(revision);
    const known = table && this.#byTable.get(table);
    if (!known) return;
    this.#tables.delete(revision);
    known.all.delete(revision);
    known.props.delete(revision);
    if (known.all.size) this.#byTable.set(table, known);
    else this.#byTable.delete(table);
  }

  getTable(revision: RevisionNode): ModelTreeNode | undefined {
    return this.#tables.get(revision);
  }

  has(table: ModelTreeNode): boolean {
    return this.#byTable.has(table);
  }

  /** Returns all revisions of a table, its rows and its cells, or `undefined` if there are none. */
  getAll(table: ModelTreeNode): ReadonlySet<RevisionNode> | undefined {
    return this.#byTable.get(table)?.all;
  }

  /** Returns the property changes of a table and its cells, or `undefined` if there are none. */
  getProps(table: ModelTreeNode): ReadonlySet<RevisionNode> | undefined {
    const props = this.#byTable.get(table)?.props;
    return props?.size ? props : undefined;
  }
}

function isPropertyChange(revision: RevisionNode): boolean {
  return (
    ChangeRevisionNode.is(revision) && (Object.hasOwn(revision.diff, "tcPr") || Object.hasOwn(revision.diff, "tblPr"))
  );
}
