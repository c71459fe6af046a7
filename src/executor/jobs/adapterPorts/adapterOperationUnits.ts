import { ListingTaskSendingOutcomeKind } from '../shared/listingTaskRecords.ts';
import type { PlatformAdapter } from './platformAdapterPorts.ts';
import {
  PlatformOperationUnitKind,
  type PlatformOperationUnits,
} from './platformOperationUnitPort.ts';

/** Null is a member that makes no marketplace call of its own. */
export const OPERATION_UNIT_KIND_BY_ADAPTER_PORT: Readonly<
  Record<keyof PlatformAdapter, PlatformOperationUnitKind | null>
> = {
  platformCode: null,
  imageSending: PlatformOperationUnitKind.LISTING,
  listingCreation: PlatformOperationUnitKind.LISTING,
  listingFieldMasterCheck: null,
  duplicateSubmissionRefusal: null,
  isSentImageReferenceKeptOnListing: null,
  isImageMarkKeptOnListing: null,
  salesListPageReading: PlatformOperationUnitKind.LIST_PAGE,
  saleConfirmationLookup: PlatformOperationUnitKind.LISTING_VIEW,
  ownListingReading: PlatformOperationUnitKind.LIST_PAGE,
  listedTimeReading: PlatformOperationUnitKind.LISTING_VIEW,
  listedImageMarkReading: PlatformOperationUnitKind.LISTING_VIEW,
  pageSync: PlatformOperationUnitKind.PAGE_SYNC,
  loginCheck: PlatformOperationUnitKind.LOGIN_CHECK,
  crossListingMarkReading: PlatformOperationUnitKind.LISTING_VIEW,
  reconcileReading: PlatformOperationUnitKind.LIST_PAGE,
  sellingListPageReading: PlatformOperationUnitKind.LIST_PAGE,
  listingIdentifierPageReading: PlatformOperationUnitKind.LIST_PAGE,
  importDetailReading: PlatformOperationUnitKind.LISTING_VIEW,
  listingVariationsReading: PlatformOperationUnitKind.LISTING_VIEW,
  publicComment: PlatformOperationUnitKind.SENDING,
  categoryInference: PlatformOperationUnitKind.CATEGORY_INFERENCE,
  inboxReading: PlatformOperationUnitKind.LIST_PAGE,
  bundleAccept: PlatformOperationUnitKind.SENDING,
  tradeMessage: PlatformOperationUnitKind.SENDING,
  marketResearch: PlatformOperationUnitKind.LIST_PAGE,
  inboxViewing: PlatformOperationUnitKind.LIST_PAGE,
  tradeMessageThreadReading: PlatformOperationUnitKind.LISTING_VIEW,
  shopInquiryThreadReading: PlatformOperationUnitKind.LISTING_VIEW,
  shopInquiryReply: PlatformOperationUnitKind.SENDING,
  brandListReading: PlatformOperationUnitKind.LIST_PAGE,
  requiredListingFields: null,
  settlementSourceReading: PlatformOperationUnitKind.SETTLEMENT_READING,
  settlementOrderedDateReading: PlatformOperationUnitKind.SETTLEMENT_READING,
};

/** Lets every operation of the adapter's ports run as one unit of the marketplace's pacing. */
export function adapterInOperationUnits(
  adapter: PlatformAdapter,
  operationUnits: PlatformOperationUnits,
): PlatformAdapter {
  const { platformCode } = adapter;
  return adapterWithin(adapter, (unitKind, call) =>
    runInUnit(operationUnits, { platformCode, unitKind }, call),
  );
}

/** Tells of every operation that the marketplace has answered as it should. */
export function adapterTellingAnswers(
  adapter: PlatformAdapter,
  receiveAnswer: (platformCode: string) => void,
): PlatformAdapter {
  return adapterWithin(adapter, (_unitKind, call) => {
    const answer = call();
    if (!(answer instanceof Promise)) return answer;
    return answer.then((outcome: unknown) => {
      if (isAnswered(outcome)) receiveAnswer(adapter.platformCode);
      return outcome;
    });
  });
}

/** Every outcome of a marketplace call names its success in one of these ways. */
function isAnswered(outcome: unknown): boolean {
  if (typeof outcome !== 'object' || outcome === null) return false;
  const { isRead, isSent, isSucceeded, kind }: Record<string, unknown> = { ...outcome };
  return (
    isSucceeded === true ||
    isRead === true ||
    isSent === true ||
    kind === ListingTaskSendingOutcomeKind.LISTING_CREATED
  );
}

type RunOperation = (unitKind: PlatformOperationUnitKind, call: () => unknown) => unknown;

function adapterWithin(adapter: PlatformAdapter, run: RunOperation): PlatformAdapter {
  const ports = Object.entries(OPERATION_UNIT_KIND_BY_ADAPTER_PORT).flatMap(([name, unitKind]) => {
    const port: unknown = adapter[name as keyof PlatformAdapter]; // the table has its keys alone
    if (!unitKind || typeof port !== 'object' || port === null) return [];
    return [[name, portWithin(port, (call) => run(unitKind, call))]];
  });
  return { ...adapter, ...Object.fromEntries(ports) };
}

/** The port with its operations in `run`; all else is read as it is. They keep the port as their `this`. */
function portWithin(port: object, run: (call: () => unknown) => unknown): object {
  return new Proxy(port, {
    get(target, name) {
      const member: unknown = Reflect.get(target, name, target);
      return typeof member === 'function'
        ? (...args: readonly unknown[]) => run(() => Reflect.apply(member, target, args))
        : member;
    },
  });
}

/** Some operations answer at once, without a promise, and must go on doing so. */
function runInUnit(
  operationUnits: PlatformOperationUnits,
  unit: Parameters<PlatformOperationUnits['openOperationUnit']>[0],
  call: () => unknown,
): unknown {
  operationUnits.openOperationUnit(unit);
  const close = () => operationUnits.closeOperationUnit(unit);
  let answer: unknown;
  try {
    answer = call();
  } catch (failure) {
    close();
    throw failure;
  }
  if (answer instanceof Promise) return answer.finally(close);
  close();
  return answer;
}
