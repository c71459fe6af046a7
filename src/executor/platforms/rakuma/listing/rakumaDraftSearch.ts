import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { DraftSearchPort } from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import {
  type DraftList,
  type DraftOrigin,
  DraftOriginKind,
} from '#executor/jobs/shared/reconcileRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { isJsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import type { RakumaDraftEditPageReading } from '#executor/platforms/rakuma/pages/rakumaDraftEditPageReading.ts';

import type { RakumaDraftFlight } from '#executor/platforms/rakuma/pages/rakumaListingFlight.ts';
import {
  draftListRequest,
  listedDraftsOfDraftList,
  RAKUMA_LISTED_DRAFTS_NOT_ASSURED_WHOLE,
} from '#executor/platforms/rakuma/readings/rakumaListPages.ts';
import { sendAndRead } from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';

export const RAKUMA_DRAFT_ORIGINS_STORAGE_NAME = 'rakuma.draftOrigins.v1';

const NOT_OPENED = { kind: 'NOT_OPENED' } as const;

/** By the draft's own id, in the order in which the drafts were seen. */
type RecordedOrigins = ReadonlyMap<string, DraftOrigin | typeof NOT_OPENED>;

type DraftSearchInputs = {
  readonly session: PlatformSession;
  readonly draftEditPageReading: Pick<RakumaDraftEditPageReading, 'readDraftEditPage'>;
  readonly deviceStorage: Pick<DeviceStorage, 'readStoredValue' | 'writeStoredValue'>;
};

/**
 * A stopped listing becomes a draft with an id of its own. Only the draft's edit page tells which
 * listing it was, and opening one takes long, so what was found is kept.
 */
export class RakumaDraftSearch implements DraftSearchPort {
  readonly #inputs: DraftSearchInputs;

  constructor(inputs: DraftSearchInputs) {
    this.#inputs = inputs;
  }

  async hasDraftListBeenRead(): Promise<boolean> {
    return (await this.readRecordedOrigins()) !== null;
  }

  async readDraftList(): Promise<PlatformCallOutcome<DraftList>> {
    const { session } = this.#inputs;
    const listed = await sendAndRead(session, draftListRequest(), listedDraftsOfDraftList);
    if (!listed.isSucceeded) return listed;
    const drafts = listed.succeededValue;
    const originsBefore: RecordedOrigins = (await this.readRecordedOrigins()) ?? new Map();
    await this.writeRecordedOrigins(
      new Map(
        drafts.map(({ draftUrlId }) => [draftUrlId, originsBefore.get(draftUrlId) ?? NOT_OPENED]),
      ),
    );
    const draftsSeen = drafts.map(({ draftUrlId, title }) => {
      const recorded = originsBefore.get(draftUrlId);
      return {
        draftUrlId,
        title,
        knownOrigin: recorded && recorded.kind !== NOT_OPENED.kind ? recorded : null,
        isNewSinceLastReading: recorded === undefined,
      };
    });
    const isWholeList = drafts.length < RAKUMA_LISTED_DRAFTS_NOT_ASSURED_WHOLE;
    return { isSucceeded: true, succeededValue: { draftsSeen, isWholeList } };
  }

  async openDraft(draftUrlId: string): Promise<PlatformCallOutcome<DraftOrigin>> {
    const page = await this.openDraftEditPage(draftUrlId);
    return page.isSucceeded
      ? { isSucceeded: true, succeededValue: draftOriginOf(page.succeededValue.itemId) }
      : page;
  }

  async openDraftEditPage(draftUrlId: string): Promise<PlatformCallOutcome<RakumaDraftFlight>> {
    const page = await this.#inputs.draftEditPageReading.readDraftEditPage(draftUrlId);
    if (page.isSucceeded) {
      await this.rememberDraftOrigin(draftUrlId, draftOriginOf(page.succeededValue.itemId));
    }
    return page;
  }

  async rememberedDraftUrlIdOf(externalItemId: string): Promise<string | null> {
    const origins: RecordedOrigins = (await this.readRecordedOrigins()) ?? new Map();
    const entry = [...origins].find(([, origin]) => isOriginOf(origin, externalItemId));
    return entry?.[0] ?? null;
  }

  /** Null when no list was read on this PC yet, or when what is stored is no such record. */
  async readRecordedOrigins(): Promise<RecordedOrigins | null> {
    const stored = await this.#inputs.deviceStorage.readStoredValue(
      RAKUMA_DRAFT_ORIGINS_STORAGE_NAME,
    );
    const draftOrigins = isJsonObject(stored) ? stored.draftOrigins : null;
    if (!isJsonObject(draftOrigins)) return null;
    const origins = new Map<string, DraftOrigin | typeof NOT_OPENED>();
    for (const [draftUrlId, entry] of Object.entries(draftOrigins)) {
      const origin = recordedOriginOf(entry);
      if (!origin) return null;
      origins.set(draftUrlId, origin);
    }
    return origins;
  }

  async rememberDraftOrigin(draftUrlId: string, origin: DraftOrigin): Promise<void> {
    const origins: RecordedOrigins = (await this.readRecordedOrigins()) ?? new Map();
    await this.writeRecordedOrigins(new Map([...origins, [draftUrlId, origin]]));
  }

  async writeRecordedOrigins(origins: RecordedOrigins): Promise<void> {
    await this.#inputs.deviceStorage.writeStoredValue(RAKUMA_DRAFT_ORIGINS_STORAGE_NAME, {
      draftOrigins: Object.fromEntries(origins),
    });
  }
}

export function draftOriginOf(externalItemId: string | null): DraftOrigin {
  return externalItemId === null
    ? { kind: DraftOriginKind.NEVER_LISTED }
    : { kind: DraftOriginKind.ORIGINAL_LISTING, externalItemId };
}

export function isOriginOf(
  origin: DraftOrigin | typeof NOT_OPENED | null,
  externalItemId: string,
): boolean {
  return (
    origin?.kind === DraftOriginKind.ORIGINAL_LISTING && origin.externalItemId === externalItemId
  );
}

function recordedOriginOf(entry: unknown): DraftOrigin | typeof NOT_OPENED | null {
  if (!isJsonObject(entry)) return null;
  const { externalItemId, kind } = entry;
  if (kind === NOT_OPENED.kind) return NOT_OPENED;
  if (kind === DraftOriginKind.NEVER_LISTED) return draftOriginOf(null);
  const isListing = kind === DraftOriginKind.ORIGINAL_LISTING;
  return isListing && typeof externalItemId === 'string' && externalItemId !== ''
    ? draftOriginOf(externalItemId)
    : null;
}
