import type { UpdateCells } from "./EditInstruction.ts";

type Moves = NonNullable<UpdateCells["movedRows"]>;

/** Where rows go that return to their places. */
export function reverseMoves(moves: Moves): Moves {
  return moves.map(([from, to]) => [to, from]);
}
