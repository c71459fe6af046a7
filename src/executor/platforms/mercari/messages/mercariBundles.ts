import type {
  AcceptedBundleListing,
  BundleAcceptPort,
  BundleAcceptToSend,
  BundleRequest,
  InboxListPage,
  InboxListPageReadingPort,
  InboxReadingPort,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  MercariEndpoint,
  mercariBundleAcceptRequest,
  mercariBundleRequestDetailRequest,
  mercariJsonReadingRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import {
  checkBundleRequestIdNotEmpty,
  mercariBundleAcceptRequestBody,
  mercariNoticeListRequestBody,
  readMercariAcceptedBundleListing,
  readMercariBundleRequest,
  readMercariNoticeListPage,
} from './mercariBundleRecords.ts';

export class MercariNoticeListPageReading implements InboxListPageReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readInboxListPage(
    pagePosition: string | null,
  ): Promise<PlatformCallOutcome<InboxListPage>> {
    const request = mercariJsonReadingRequest(
      MercariEndpoint.NOTICE_LIST,
      mercariNoticeListRequestBody(pagePosition),
    );
    return callMercari(this.#session, request, readMercariNoticeListPage);
  }
}

export class MercariBundleRequestReading
  implements NonNullable<InboxReadingPort['bundleRequestReading']>
{
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readBundleRequest(
    externalBundleRequestId: string,
  ): Promise<PlatformCallOutcome<BundleRequest>> {
    checkBundleRequestIdNotEmpty(
      externalBundleRequestId,
      'MercariBundleRequestReading.readBundleRequest',
    );
    const request = mercariBundleRequestDetailRequest(externalBundleRequestId);
    return callMercari(this.#session, request, (body) =>
      readMercariBundleRequest(body, externalBundleRequestId),
    );
  }
}

export class MercariBundleAccept implements BundleAcceptPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async acceptBundleRequest(
    accept: BundleAcceptToSend,
    isStillToSend?: PlatformRequest['isStillToSend'],
  ): Promise<PlatformCallOutcome<AcceptedBundleListing>> {
    const request = mercariBundleAcceptRequest(mercariBundleAcceptRequestBody(accept));
    return callMercari(
      this.#session,
      { ...request, isStillToSend },
      readMercariAcceptedBundleListing,
    );
  }
}
