import { ChangeListeners } from '#shared/changeListeners.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';

type UpdateRequiredInfo = {
  readonly minVersion: string | null;
  /** An https address. */
  readonly downloadUrl: string | null;
};

type UpdateRequiredState =
  | { readonly required: false }
  | (UpdateRequiredInfo & {
      readonly required: true;
      /** Milliseconds since 1970 at the first report. */
      readonly since: number;
    });

type UpdateRequiredStore = {
  readonly report: (info: UpdateRequiredInfo) => void;
  readonly getSnapshot: () => UpdateRequiredState;
  readonly subscribe: (listener: () => void) => Removal;
};

/** The server no longer serves this version. */
export function isUpdateRequiredStatus(httpStatus: number | null): boolean {
  return httpStatus === 426;
}

export function readUpdateRequiredInfo(answerBody: unknown): UpdateRequiredInfo {
  const { min_version: minVersion, download_url: downloadUrl }: Readonly<Record<string, unknown>> =
    Object(answerBody);
  return {
    minVersion: typeof minVersion === 'string' && minVersion !== '' ? minVersion : null,
    downloadUrl:
      typeof downloadUrl === 'string' && downloadUrl.startsWith('https://') ? downloadUrl : null,
  };
}

/** Once required, an update stays required until the application starts anew. */
export function createUpdateRequiredStore(clock: () => number): UpdateRequiredStore {
  const listeners = new ChangeListeners('[updateRequired] 購読者の失敗');
  let state: UpdateRequiredState = { required: false };

  return {
    report: (info) => {
      const known = state.required
        ? state
        : { minVersion: null, downloadUrl: null, since: clock() };
      const next = {
        required: true,
        minVersion: known.minVersion ?? info.minVersion,
        downloadUrl: known.downloadUrl ?? info.downloadUrl,
        since: known.since,
      } as const;
      const isChanged =
        !state.required ||
        next.minVersion !== state.minVersion ||
        next.downloadUrl !== state.downloadUrl;
      if (!isChanged) return;
      state = next;
      listeners.tellAll();
    },
    getSnapshot: () => state,
    subscribe: (listener) => listeners.add(listener),
  };
}

export const updateRequiredStore = createUpdateRequiredStore(() => Date.now());

export function updateRequiredReportingOf(store: UpdateRequiredStore = updateRequiredStore): {
  readonly reportUpdateRequired: (answerBody: unknown) => void;
} {
  return { reportUpdateRequired: (answerBody) => store.report(readUpdateRequiredInfo(answerBody)) };
}

export function updateRequirementOf(store: UpdateRequiredStore = updateRequiredStore): {
  /** Calls back exactly once, at once when an update is already required. */
  readonly onUpdateRequired: (callback: () => void) => Removal;
} {
  return {
    onUpdateRequired: (callback) => {
      if (store.getSnapshot().required) {
        callback();
        return () => undefined;
      }
      const removal = store.subscribe(() => {
        removal();
        callback();
      });
      return removal;
    },
  };
}
