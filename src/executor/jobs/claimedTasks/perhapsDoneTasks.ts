import { DeviceStorageWriteOutcome } from '#shared/deviceStorage/deviceStorageWriteOutcome.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import type { ClaimedTask } from '../shared/claimedTaskPolicy.ts';

export const PERHAPS_DONE_TASKS_STORAGE_NAME = 'perhapsDoneTasks.v1';
const NOTE_LIMIT = 500;

/** A task whose call may have reached the marketplace, while no report of it has been taken. */
export type PerhapsDoneTask = {
  /** Of the first claim under which it was sent. */
  readonly claimedAt: Date;
  readonly lastSentAt: Date;
};

export type PerhapsDoneTaskReading =
  | { readonly isRead: true; readonly perhapsDoneTask: PerhapsDoneTask | null }
  /** Nobody can tell what was sent, so nothing may be sent. */
  | { readonly isRead: false };

type Note = {
  /** Also one that only a newer version knows: its note must not hold up the other kinds. */
  readonly taskKind: string;
  readonly taskId: string;
  readonly claimedAtEpochMilliseconds: number;
  readonly lastSentAtEpochMilliseconds: number;
};

type TaskName = Pick<ClaimedTask, 'taskKind' | 'taskId'>;

/** Written before the call that creates something, so that a crash never repeats it blindly. */
export class PerhapsDoneTasks {
  readonly #deviceStorage: DeviceStorage;
  #lastStep: Promise<unknown> = Promise.resolve();

  constructor(deviceStorage: DeviceStorage) {
    this.#deviceStorage = deviceStorage;
  }

  readPerhapsDoneTask(task: TaskName): Promise<PerhapsDoneTaskReading> {
    return this.#inTurn(async () => {
      const notes = await this.#readNotes();
      if (!notes) return { isRead: false };
      const note = notes.find(isOf(task));
      return {
        isRead: true,
        perhapsDoneTask: note
          ? {
              claimedAt: new Date(note.claimedAtEpochMilliseconds),
              lastSentAt: new Date(note.lastSentAtEpochMilliseconds),
            }
          : null,
      };
    });
  }

  /** Not written means: don't send. */
  keepPerhapsDoneTask(
    task: TaskName,
    { claimedAt, sentAt }: { readonly claimedAt: Date; readonly sentAt: Date },
  ): Promise<DeviceStorageWriteOutcome> {
    return this.#change((notes) => [
      ...notes.filter((note) => !isOf(task)(note)),
      {
        taskKind: task.taskKind,
        taskId: task.taskId,
        claimedAtEpochMilliseconds:
          notes.find(isOf(task))?.claimedAtEpochMilliseconds ?? claimedAt.getTime(),
        lastSentAtEpochMilliseconds: sentAt.getTime(),
      },
    ]);
  }

  /** Once the server has taken the report, or the call surely created nothing. */
  removePerhapsDoneTask(task: TaskName): Promise<DeviceStorageWriteOutcome> {
    return this.#change((notes) => notes.filter((note) => !isOf(task)(note)));
  }

  areReadable(): Promise<boolean> {
    return this.#inTurn(async () => (await this.#readNotes()) !== null);
  }

  removeAll(): Promise<void> {
    return this.#inTurn(() =>
      this.#deviceStorage.removeStoredValue(PERHAPS_DONE_TASKS_STORAGE_NAME),
    );
  }

  #change(change: (notes: readonly Note[]) => readonly Note[]): Promise<DeviceStorageWriteOutcome> {
    return this.#inTurn(async () => {
      const notes = await this.#readNotes();
      if (!notes) return DeviceStorageWriteOutcome.NOT_WRITTEN;
      return this.#deviceStorage.writeStoredValue(
        PERHAPS_DONE_TASKS_STORAGE_NAME,
        change(notes).slice(-NOTE_LIMIT),
      );
    });
  }

  async #readNotes(): Promise<readonly Note[] | null> {
    const stored = await this.#deviceStorage.readStoredValue(PERHAPS_DONE_TASKS_STORAGE_NAME);
    if (stored === undefined) return [];
    return Array.isArray(stored) && stored.every(isNote) ? stored : null;
  }

  /** Jobs of two accounts must not overwrite each other's notes. */
  #inTurn<Answer>(step: () => Promise<Answer>): Promise<Answer> {
    const answer = this.#lastStep.then(step);
    this.#lastStep = answer.catch(() => undefined);
    return answer;
  }
}

const isOf =
  ({ taskId, taskKind }: TaskName) =>
  (note: Note): boolean =>
    note.taskKind === taskKind && note.taskId === taskId;

function isNote(value: unknown): value is Note {
  const note = value as Partial<Note> | null; // each field is checked below
  return (
    typeof note === 'object' &&
    note !== null &&
    typeof note.taskKind === 'string' &&
    typeof note.taskId === 'string' &&
    Number.isFinite(note.claimedAtEpochMilliseconds) &&
    Number.isFinite(note.lastSentAtEpochMilliseconds)
  );
}
