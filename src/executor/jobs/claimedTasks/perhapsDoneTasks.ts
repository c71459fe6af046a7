import * as z from 'zod/mini';
import { KeptRecord, keptListOf } from '#shared/deviceStorage/keptRecord.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import type { ClaimedTask } from '../shared/claimedTaskPolicy.ts';

export const PERHAPS_DONE_TASKS_STORAGE_NAME = 'perhapsDoneTasks.v1';
const NOTE_LIMIT = 500;

/** A task whose call may have reached the marketplace, while no report of it has been taken. */
export type PerhapsDoneTask = {
  /** When the first claim began under which the task was sent. */
  readonly claimedAt: Date;
  readonly lastSentAt: Date;
};

export type PerhapsDoneTaskReading =
  | { readonly isRead: true; readonly perhapsDoneTask: PerhapsDoneTask | null }
  /** Nobody can tell what was sent, so nothing may be sent. */
  | { readonly isRead: false };

const note = z.object({
  /** Any text: a note of a kind that only a newer version knows must not hold up the others. */
  taskKind: z.string(),
  taskId: z.string(),
  claimedAtEpochMilliseconds: z.number(),
  lastSentAtEpochMilliseconds: z.number(),
});

type TaskName = Pick<ClaimedTask, 'taskKind' | 'taskId'>;

/** Written before the call that creates something, so that a crash never repeats it blindly. */
export class PerhapsDoneTasks {
  readonly notes;

  constructor(deviceStorage: DeviceStorage) {
    this.notes = new KeptRecord(deviceStorage, PERHAPS_DONE_TASKS_STORAGE_NAME, keptListOf(note));
  }

  async readPerhapsDoneTask(task: TaskName): Promise<PerhapsDoneTaskReading> {
    const notes = await this.notes.read();
    if (!notes) return { isRead: false };
    const noted = notes.find(isOf(task));
    return {
      isRead: true,
      perhapsDoneTask: noted
        ? {
            claimedAt: new Date(noted.claimedAtEpochMilliseconds),
            lastSentAt: new Date(noted.lastSentAtEpochMilliseconds),
          }
        : null,
    };
  }

  /** Not kept means: don't send. */
  keepPerhapsDoneTask(
    task: TaskName,
    { claimedAt, sentAt }: { readonly claimedAt: Date; readonly sentAt: Date },
  ) {
    return this.notes.change((notes) =>
      [
        ...notes.filter((one) => !isOf(task)(one)),
        {
          taskKind: task.taskKind,
          taskId: task.taskId,
          claimedAtEpochMilliseconds:
            notes.find(isOf(task))?.claimedAtEpochMilliseconds ?? claimedAt.getTime(),
          lastSentAtEpochMilliseconds: sentAt.getTime(),
        },
      ].slice(-NOTE_LIMIT),
    );
  }

  /** Once the server has taken the report, or the call surely created nothing. */
  removePerhapsDoneTask(task: TaskName) {
    return this.notes.change((notes) => notes.filter((one) => !isOf(task)(one)));
  }
}

const isOf =
  ({ taskId, taskKind }: TaskName) =>
  (one: { readonly taskId: string; readonly taskKind: string }): boolean =>
    one.taskKind === taskKind && one.taskId === taskId;
