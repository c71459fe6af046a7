import type { Rectangle } from 'electron';
import type { SeededRandom } from '#local/executorSimulation/seededRandom.ts';

export enum FileTrouble {
  READING = 'READING',
  WRITING = 'WRITING',
  DELETING = 'DELETING',
}

/** A page asks the host process. Null when the page is gone before the answer. */
export type HostAsking = (
  member: { readonly channel: string },
  ...values: unknown[]
) => Promise<unknown>;

/** What the stand-ins for Node.js, Electron and the pages need of the PC that they are on. */
export type HostWorld = {
  readonly random: SeededRandom;
  readonly files: Map<string, string>;
  readonly fileTroubles: ReadonlySet<FileTrouble>;
  readonly arePagesUnloadable: boolean;
  /** Gives a function that calls it off. Nothing runs any more once this host process has ended. */
  readonly runInHost: (milliseconds: number, run: () => void) => () => void;
  /** The button is the one that agrees. */
  readonly askSeller: (
    button: string,
    isOpen: () => boolean,
  ) => Promise<{ readonly response: number }>;
  readonly nearestScreenOf: (area: Rectangle) => Rectangle;
  readonly receiveMainPage: (ask: HostAsking) => void;
  readonly receiveExecutorCutOff: () => void;
  readonly receiveInstallerStart: () => void;
  readonly receiveExit: () => void;
};

let current: HostWorld | null = null;

/** The stand-ins know one world at a time. */
export function enterHostWorld(world: HostWorld): void {
  current = world;
}

export function hostWorld(): HostWorld {
  if (!current) throw new Error('No simulation runs.');
  return current;
}
