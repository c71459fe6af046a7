import {
  appendFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { applyPatches, enableArrayMethods, enablePatches, freeze, produceWithPatches } from 'immer';
import { type ServerState, serverStateRecord } from './sellerState.ts';

enablePatches();
enableArrayMethods();

const FILE_NAME = 'state.jsonl';

/**
 * Holds the state, in a folder too if it gets one. A change costs what it changes, however many products
 * there are: the rest of the state stays the same records, and the file grows by one line.
 */
export class ServerMemory {
  readonly #file: string | null;
  #state: ServerState;

  /** What the folder holds from an earlier run wins over `newState`. */
  constructor(newState: () => ServerState, folder: string | null) {
    this.#file = folder === null ? null : join(folder, FILE_NAME);
    this.#state = freeze(keptStateIn(this.#file) ?? newState(), true);
    if (this.#file === null) return;
    mkdirSync(dirname(this.#file), { recursive: true });
    writeFileSync(`${this.#file}.new`, lineOf(this.#state));
    renameSync(`${this.#file}.new`, this.#file);
  }

  /** Frozen: whoever changes it outside of `change` gets a TypeError. */
  get state(): ServerState {
    return this.#state;
  }

  /** All or nothing: a step that throws has changed nothing. */
  change<Result>(step: (state: ServerState) => Result): Result {
    // The result stands beside the state, so that records of the state in it outlive the step.
    const before: { readonly state: ServerState; result?: Result } = { state: this.#state };
    const [after, patches] = produceWithPatches(before, (draft: typeof before) => {
      draft.result = step(draft.state);
    });
    const changes = patches.filter(({ path }) => path[0] === 'state');
    if (this.#file && changes.length > 0) appendFileSync(this.#file, lineOf(changes));
    this.#state = after.state;
    return after.result as Result; // the step has just given it
  }
}

/** The next start begins anew. */
export function putServerStateAside(folder: string): void {
  const file = join(folder, FILE_NAME);
  if (existsSync(file)) renameSync(file, `${file}.earlier`);
}

/** The whole state in the first line, and a change in each line after it. */
function keptStateIn(file: string | null): ServerState | null {
  if (file === null || !existsSync(file)) return null;
  try {
    // A line without its end was being written when the server ended: nobody got an answer to it.
    const [state = '', ...changes] = readFileSync(file, 'utf8').split('\n').slice(0, -1);
    const patches = changes.flatMap((line) => JSON.parse(line));
    return serverStateRecord.parse(applyPatches({ state: JSON.parse(state) }, patches).state);
  } catch (failure) {
    renameSync(file, `${file}.unreadable`);
    console.error(`[selvioServer] starts anew: ${file} is unreadable.`, failure);
    return null;
  }
}

function lineOf(content: object): string {
  return `${JSON.stringify(content)}\n`;
}
