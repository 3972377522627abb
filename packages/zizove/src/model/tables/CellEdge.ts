/** The outer edges of its table that a cell touches, as bits. */
export const CellEdge = { None: 0, Left: 1, Top: 2, Right: 4, Bottom: 8 } as const;

export function edgeMaskOf(top: boolean, bottom: boolean, left: boolean, right: boolean): number {
  return (
    (left ? CellEdge.Left : 0) |
    (top ? CellEdge.Top : 0) |
    (right ? CellEdge.Right : 0) |
    (bottom ? CellEdge.Bottom : 0)
  );
}
