import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type ServerState, serverStateRecord } from './sellerState.ts';

const FILE_NAME = 'state.json';

/** Holds the state, in a folder too if it gets one. */
export class ServerMemory {
  readonly #folder: string | null;
  #state: ServerState;

  /** What the folder holds from an earlier run wins over `newState`. */
  constructor(newState: () => ServerState, folder: string | null) {
    this.#folder = folder;
    this.#state = keptStateIn(folder) ?? newState();
  }

  get state(): ServerState {
    return this.#state;
  }

  /** All or nothing: a step that throws has changed nothing. */
  change<Result>(step: (state: ServerState) => Result): Result {
    const next = structuredClone(this.#state);
    const result = step(next);
    this.#state = next;
    this.#keep();
    return result;
  }

  /** Whatever the step changes is forgotten. */
  read<Result>(step: (state: ServerState) => Result): Result {
    return step(structuredClone(this.#state));
  }

  #keep(): void {
    if (!this.#folder) return;
    mkdirSync(this.#folder, { recursive: true });
    const file = join(this.#folder, FILE_NAME);
    writeFileSync(`${file}.new`, JSON.stringify(this.#state));
    renameSync(`${file}.new`, file);
  }
}

/** Null also for a state that this version can't read; it stays beside the new one. */
function keptStateIn(folder: string | null): ServerState | null {
  const file = join(folder ?? '', FILE_NAME);
  if (!folder || !existsSync(file)) return null;
  try {
    return serverStateRecord.parse(JSON.parse(readFileSync(file, 'utf8')));
  } catch (failure) {
    renameSync(file, `${file}.unreadable`);
    console.error(`[selvioServer] starts anew: ${file} is unreadable.`, failure);
    return null;
  }
}
