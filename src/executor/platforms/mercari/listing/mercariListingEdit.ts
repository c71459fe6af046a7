import { sendImagesInOrder } from '#executor/jobs/adapterPorts/adapterPortHelpers.ts';
import type { ImageSendingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { ImageToSend, ReceivedWarning } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PageSyncSendingPlan } from '#executor/jobs/shared/pageSyncRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { mercariOutcomeOf } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  MERCARI_TIMEOUT_MILLISECONDS,
  MercariEndpoint,
  mercariFormRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import { fieldOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import { type MercariContentEdit, tanomeruEditTargetOf } from './mercariContentEdit.ts';
import type { MercariListingDetail } from './mercariListingDetail.ts';
import { mercariListingEditFormFields, type TanomeruEdit } from './mercariListingEditForm.ts';
import type { ShippingClassMasterSource } from './mercariShippingClassMaster.ts';
import { readTanomeruOriginAddress } from './mercariTanomeruOrigin.ts';
import { resolveTanomeruEditFees, tanomeruRefusalTriageOf } from './mercariTanomeruShipping.ts';
import { receivedMercariWarningOf } from './mercariWarning.ts';

export type EditRequestTokens = { readonly issueEditRequestToken: () => string };

export type MercariListingEditPorts = {
  readonly session: PlatformSession;
  readonly imageSending: ImageSendingPort;
  readonly editRequestTokens: EditRequestTokens;
  readonly shippingClassMasterSource: ShippingClassMasterSource;
};

export type ContentToEdit = Pick<PageSyncSendingPlan, 'isStillToSend'> & {
  readonly contentEdit: MercariContentEdit;
  /** Null keeps the listed photos. */
  readonly imagesToSend: readonly ImageToSend[] | null;
  readonly isSentAcceptingWarning: boolean;
};

export type SendingFailure = {
  readonly triage: PlatformTriage;
  readonly receivedWarning: ReceivedWarning | null;
};

export class MercariListingEdit {
  readonly #ports: MercariListingEditPorts;

  constructor(ports: MercariListingEditPorts) {
    this.#ports = ports;
  }

  /** Gives why the edit failed, or null. The listing to replace is read after the photos, which take long. */
  async editListing(
    externalItemId: string,
    readListingDetail: () => Promise<PlatformCallOutcome<MercariListingDetail>>,
    { contentEdit, imagesToSend, isSentAcceptingWarning, isStillToSend }: ContentToEdit,
  ): Promise<SendingFailure | null> {
    const { editRequestTokens, imageSending, session } = this.#ports;
    const sentImages = await sendImagesInOrder(imageSending, imagesToSend ?? []);
    if (!sentImages.isSucceeded) return withoutWarning(sentImages);
    const detail = await readListingDetail();
    if (!detail.isSucceeded) return withoutWarning(detail);
    const listingDetail = detail.succeededValue;
    const tanomeru = await this.#tanomeruEditOf(contentEdit, listingDetail);
    if (!tanomeru.isSucceeded) return withoutWarning(tanomeru);

    const request = mercariFormRequest(
      MercariEndpoint.LISTING_EDIT,
      mercariListingEditFormFields({
        contentEdit,
        listingDetail,
        uploadedPhotoPaths: sentImages.succeededValue.map(
          ({ imageReferenceOnPlatform }) => imageReferenceOnPlatform,
        ),
        tanomeruEdit: tanomeru.succeededValue,
        externalItemId,
        editRequestToken: editRequestTokens.issueEditRequestToken(),
        isSentAcceptingWarning,
      }),
      MERCARI_TIMEOUT_MILLISECONDS.LISTING_EDIT,
    );
    const exchange = await session.sendRequest({ ...request, isStillToSend });
    const edit = mercariOutcomeOf(
      request,
      exchange,
      (body) => fieldOf(body, ['result']) === 'OK' || null,
    );
    if (edit.isSucceeded) return null;
    return {
      triage: edit.triage,
      receivedWarning: receivedMercariWarningOf(exchange, edit.triage),
    };
  }

  async #tanomeruEditOf(
    contentEdit: MercariContentEdit,
    listingDetail: MercariListingDetail,
  ): Promise<PlatformCallOutcome<TanomeruEdit | null>> {
    const target = tanomeruEditTargetOf(contentEdit, listingDetail);
    const { isSentAsTanomeru, listedTanomeruShipping } = target;
    if (!listedTanomeruShipping && !isSentAsTanomeru) {
      return { isSucceeded: true, succeededValue: null };
    }
    const { session, shippingClassMasterSource } = this.#ports;
    const master = await shippingClassMasterSource.readShippingClassMaster();
    const resolution = resolveTanomeruEditFees(master, target);
    if (!resolution.isResolved) {
      return { isSucceeded: false, triage: tanomeruRefusalTriageOf(resolution.refusal) };
    }
    const { listedShippingFee, sentShippingClass } = resolution.editFees;
    if (!sentShippingClass) {
      return { isSucceeded: true, succeededValue: { listedShippingFee, tanomeruShipping: null } };
    }
    const origin = await readTanomeruOriginAddress(
      session,
      listedTanomeruShipping?.originAddress ?? null,
    );
    if (!origin.isSucceeded) return origin;
    const tanomeruShipping = { ...sentShippingClass, ...origin.succeededValue };
    return { isSucceeded: true, succeededValue: { listedShippingFee, tanomeruShipping } };
  }
}

export function withoutWarning({ triage }: { readonly triage: PlatformTriage }): SendingFailure {
  return { triage, receivedWarning: null };
}
