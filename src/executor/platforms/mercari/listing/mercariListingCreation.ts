import type { ListingCreationPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  type ListingCreationOutcome,
  ListingTaskSendingOutcomeKind,
  type ListingToCreate,
} from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { mercariOutcomeOf } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  MERCARI_TIMEOUT_MILLISECONDS,
  MercariEndpoint,
  mercariFormRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import {
  mercariListingFormFields,
  priceOfOnlyVariant,
  readCreatedMercariItemId,
} from './mercariListingForm.ts';
import type { ShippingClassMasterSource } from './mercariShippingClassMaster.ts';
import { readTanomeruOriginAddress } from './mercariTanomeruOrigin.ts';
import {
  isTanomeruShippingMethod,
  resolveShippingClassToCreate,
  type TanomeruShippingToSend,
  tanomeruRefusalTriageOf,
} from './mercariTanomeruShipping.ts';
import { receivedMercariWarningOf } from './mercariWarning.ts';

export class MercariListingCreation implements ListingCreationPort {
  readonly #session: PlatformSession;
  readonly #shippingClassMasterSource: ShippingClassMasterSource;

  constructor(session: PlatformSession, shippingClassMasterSource: ShippingClassMasterSource) {
    this.#session = session;
    this.#shippingClassMasterSource = shippingClassMasterSource;
  }

  async createListing(listing: ListingToCreate): Promise<ListingCreationOutcome> {
    const tanomeru = await this.#tanomeruShippingOf(listing, priceOfOnlyVariant(listing));
    if (!tanomeru.isSucceeded) {
      return {
        kind: ListingTaskSendingOutcomeKind.NOT_SUCCEEDED_BEFORE_CREATION_REQUEST,
        responseTriage: tanomeru.triage,
      };
    }
    const request = {
      ...mercariFormRequest(
        MercariEndpoint.LISTING_CREATION,
        mercariListingFormFields(listing, tanomeru.succeededValue),
        MERCARI_TIMEOUT_MILLISECONDS.LISTING_CREATION,
      ),
      isStillToSend: listing.isStillToCreate,
    };
    const exchange = await this.#session.sendRequest(request);
    const created = mercariOutcomeOf(request, exchange, readCreatedMercariItemId);
    return created.isSucceeded
      ? {
          kind: ListingTaskSendingOutcomeKind.LISTING_CREATED,
          externalItemId: created.succeededValue,
          urlId: null,
        }
      : {
          kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED,
          responseTriage: created.triage,
          receivedWarning: receivedMercariWarningOf(exchange, created.triage),
        };
  }

  async #tanomeruShippingOf(
    { listingFields }: ListingToCreate,
    price: number,
  ): Promise<PlatformCallOutcome<TanomeruShippingToSend | null>> {
    if (!isTanomeruShippingMethod(listingFields.ship_method)) {
      return { isSucceeded: true, succeededValue: null };
    }
    const master = await this.#shippingClassMasterSource.readShippingClassMaster();
    const resolution = resolveShippingClassToCreate(master, listingFields.ship_class, price);
    if (!resolution.isResolved) {
      return { isSucceeded: false, triage: tanomeruRefusalTriageOf(resolution.refusal) };
    }
    const origin = await readTanomeruOriginAddress(this.#session, null);
    return origin.isSucceeded
      ? {
          isSucceeded: true,
          succeededValue: { ...resolution.shippingClass, ...origin.succeededValue },
        }
      : origin;
  }
}
