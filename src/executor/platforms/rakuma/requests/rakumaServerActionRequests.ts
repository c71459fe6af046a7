import {
  type FormField,
  MultipartFilePlacement,
  type PlatformRequest,
  type PlatformRequestBody,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { isJsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';

import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { rakumaDraftEditPageUrlOf, rakumaEditPagePathOf } from './rakumaAddresses.ts';
import { RakumaEndpoint } from './rakumaResponseTriageTable.ts';

/** What every action of a page needs; good for as long as the page that it was read from. */
export type RakumaActionSession = {
  readonly sessionActionId: string;
  readonly boundArgument: string;
  readonly promiseMarker: string;
  readonly serverReferenceMarker: string;
  readonly routerStateTree: string | null;
  readonly deploymentId: string | null;
};

export type RakumaListingSetup = RakumaActionSession & {
  readonly imageUploadActionId: string;
  readonly listingCreationActionId: string;
  readonly multipartFormMarker: string;
  readonly formFieldPrefix: string;
};

export type RakumaListingEditSetup = RakumaActionSession & {
  readonly listingEditActionId: string;
};

export type RakumaDraftPublishingSetup = RakumaActionSession & {
  readonly draftPublishingActionId: string;
};

/** Rakuma's mark for a missing value, which goes back as it came. */
const VALUE_LACKING_ON_PAGE = '$undefined';

type ImageToUpload = {
  readonly fileName: string;
  readonly contentType: string;
  readonly fileBytes: Uint8Array;
};

export function imageUploadRequestOf(
  setup: RakumaListingSetup,
  image: ImageToUpload,
): PlatformRequest {
  const { formFieldPrefix, multipartFormMarker, serverReferenceMarker } = setup;
  const argument = {
    tempImgId: null,
    formData: `${multipartFormMarker}1`,
    isSameUserSession: `${serverReferenceMarker}4`,
  };
  return actionRequestOf(setup, {
    endpoint: RakumaEndpoint.IMAGE_UPLOAD,
    url: newItemPageUrl(),
    actionId: setup.imageUploadActionId,
    body: {
      kind: PlatformRequestBodyKind.MULTIPART,
      filePlacement: MultipartFilePlacement.BEFORE_FORM_FIELDS,
      files: [{ fieldName: `${formFieldPrefix}1_image`, ...image }],
      formFields: [...sessionFieldsOf(setup, ['3', '2', '4']), jsonField('0', [argument])],
    },
  });
}

export function listingCreationRequestOf(
  setup: RakumaListingSetup,
  itemRequestBody: object,
  temporaryImageIds: readonly string[],
): PlatformRequest {
  return actionRequestOf(setup, {
    endpoint: RakumaEndpoint.LISTING_CREATION,
    url: newItemPageUrl(),
    actionId: setup.listingCreationActionId,
    body: bodyOfArgument(setup, {
      itemRequestBody: { item_id: 0, ...itemRequestBody },
      itemImgsFromTmpBody: {
        item_img_ids: temporaryImageIds.map(() => ''),
        delete_img_ids: [],
        tmp_img_ids: temporaryImageIds,
        create: '1',
      },
      toDraft: false,
    }),
  });
}

export function listingEditRequestOf(
  setup: RakumaListingEditSetup,
  edit: {
    readonly urlId: string;
    readonly itemRequestBody: object;
    readonly imagesFromTemporaryBody: object;
  },
): PlatformRequest {
  return actionRequestOf(setup, {
    endpoint: RakumaEndpoint.LISTING_EDIT,
    url: `${marketplaceOrigins().rakumaWeb}${rakumaEditPagePathOf(edit.urlId)}`,
    actionId: setup.listingEditActionId,
    body: bodyOfArgument(setup, {
      itemRequestBody: edit.itemRequestBody,
      itemImgsFromTmpBody: edit.imagesFromTemporaryBody,
      toDraft: false,
    }),
  });
}

export function draftPublishingRequestOf(
  setup: RakumaDraftPublishingSetup,
  draft: {
    readonly draftUrlId: string;
    readonly draftsBody: object;
    readonly itemImageIds: readonly string[];
  },
): PlatformRequest {
  return actionRequestOf(setup, {
    endpoint: RakumaEndpoint.DRAFT_PUBLISHING,
    url: rakumaDraftEditPageUrlOf(draft.draftUrlId),
    actionId: setup.draftPublishingActionId,
    body: bodyOfArgument(setup, {
      draftsBody: draft.draftsBody,
      draftsImgsFromTmpBody: {
        item_img_ids: draft.itemImageIds,
        delete_img_ids: [],
        tmp_img_ids: draft.itemImageIds.map(() => ''),
      },
      toPublish: true,
    }),
  });
}

/** What Rakuma knows a repeated creation by; null for a request that holds no images. */
export function temporaryImageIdsOfCreationRequest({
  body,
}: Pick<PlatformRequest, 'body'>): string | null {
  if (body.kind !== PlatformRequestBodyKind.MULTIPART) return null;
  const field = body.formFields.find(({ fieldName }) => fieldName === '0');
  const actionArguments = parsedJsonOf(field?.fieldText);
  const argument: unknown = Array.isArray(actionArguments) ? actionArguments[0] : null;
  const images = isJsonObject(argument) ? argument.itemImgsFromTmpBody : null;
  const ids = isJsonObject(images) ? images.tmp_img_ids : null;
  return Array.isArray(ids) && ids.length > 0 ? ids.map(String).join(',') : null;
}

export function newItemPageUrl(): string {
  return `${marketplaceOrigins().rakumaWeb}/item/new`;
}

function actionRequestOf(
  { deploymentId, routerStateTree }: RakumaActionSession,
  {
    actionId,
    ...request
  }: Pick<PlatformRequest, 'endpoint' | 'url' | 'body'> & { readonly actionId: string },
): PlatformRequest {
  return {
    ...request,
    platformCode: 'RAKUMA',
    method: PlatformRequestMethod.POST,
    headers: {
      accept: 'text/x-component',
      'next-action': actionId,
      ...(routerStateTree !== null && { 'next-router-state-tree': routerStateTree }),
      ...(deploymentId !== null && { 'x-deployment-id': deploymentId }),
    },
    sendingContext: SendingContext.PLATFORM_PAGE,
    shouldFollowRedirects: false,
    timeoutMilliseconds: 60_000,
  };
}

function bodyOfArgument(setup: RakumaActionSession, argument: object): PlatformRequestBody {
  const isSameUserSession = `${setup.serverReferenceMarker}3`;
  return {
    kind: PlatformRequestBodyKind.MULTIPART,
    filePlacement: MultipartFilePlacement.AFTER_FORM_FIELDS,
    files: [],
    formFields: [
      ...sessionFieldsOf(setup, ['2', '1', '3']),
      { fieldName: '0', fieldText: argumentTextOf({ ...argument, isSameUserSession }) },
    ],
  };
}

/** A text that itself begins with "$" needs a second one, or Rakuma takes it for a reference. */
function argumentTextOf(argument: { readonly isSameUserSession: string }): string {
  return JSON.stringify([argument], (name, value: unknown) => {
    const isPlainText =
      typeof value === 'string' && name !== 'isSameUserSession' && value !== VALUE_LACKING_ON_PAGE;
    return isPlainText && value.startsWith('$') ? `$${value}` : value;
  });
}

/** The fields refer to one another by their names. */
function sessionFieldsOf(
  { boundArgument, promiseMarker, sessionActionId }: RakumaActionSession,
  [argumentName, boundName, actionName]: readonly [string, string, string],
): readonly FormField[] {
  return [
    jsonField(argumentName, boundArgument),
    jsonField(boundName, [`${promiseMarker}${argumentName}`]),
    jsonField(actionName, { id: sessionActionId, bound: `${promiseMarker}${boundName}` }),
  ];
}

function jsonField(fieldName: string, value: unknown): FormField {
  return { fieldName, fieldText: JSON.stringify(value) };
}
