import { expect, test } from 'vitest';
import {
  isServerActionAccepted,
  serverActionReplyClueOf,
  temporaryImageIdOf,
} from './rakumaServerActionReplies.ts';
import {
  draftPublishingRequestOf,
  imageUploadRequestOf,
  listingCreationRequestOf,
  temporaryImageIdsOfCreationRequest,
} from './rakumaServerActionRequests.ts';

const SETUP = {
  ...{ imageUploadActionId: 'up', listingCreationActionId: 'new', draftPublishingActionId: 'pub' },
  ...{ sessionActionId: 'same', boundArgument: 'a"b', promiseMarker: '$@' },
  ...{ serverReferenceMarker: '$h', multipartFormMarker: '$K', formFieldPrefix: '_' },
  ...{ routerStateTree: null, deploymentId: 'dpl_1' },
};

test('a creation names its images and proves the login', () => {
  const request = listingCreationRequestOf(SETUP, { title: '靴' }, ['11', '12']);
  expect(Object.entries(request.headers)).toEqual([
    ['accept', 'text/x-component'],
    ['next-action', 'new'],
    ['x-deployment-id', 'dpl_1'],
  ]);
  expect(request.body).toMatchObject({
    files: [],
    formFields: [
      { fieldName: '2', fieldText: '"a\\"b"' },
      { fieldName: '1', fieldText: '["$@2"]' },
      { fieldName: '3', fieldText: '{"id":"same","bound":"$@1"}' },
      {
        fieldName: '0',
        fieldText:
          '[{"itemRequestBody":{"item_id":0,"title":"靴"},"itemImgsFromTmpBody":{"item_img_ids":["",""],"delete_img_ids":[],"tmp_img_ids":["11","12"],"create":"1"},"toDraft":false,"isSameUserSession":"$h3"}]',
      },
    ],
  });
  expect(temporaryImageIdsOfCreationRequest(request)).toBe('11,12');
  expect(temporaryImageIdsOfCreationRequest(listingCreationRequestOf(SETUP, {}, []))).toBeNull();
});

test('an image and a draft refer to their own fields', () => {
  const image = { fileName: 'a.jpg', contentType: 'image/jpeg', fileBytes: new Uint8Array([1]) };
  expect(imageUploadRequestOf(SETUP, image).body).toMatchObject({
    filePlacement: 'BEFORE_FORM_FIELDS',
    files: [{ fieldName: '_1_image', ...image }],
    formFields: [
      { fieldName: '3', fieldText: '"a\\"b"' },
      { fieldName: '2', fieldText: '["$@3"]' },
      { fieldName: '4', fieldText: '{"id":"same","bound":"$@2"}' },
      {
        fieldName: '0',
        fieldText: '[{"tempImgId":null,"formData":"$K1","isSameUserSession":"$h4"}]',
      },
    ],
  });
  const draft = { draftUrlId: 'ab/../c', draftsBody: {}, itemImageIds: ['7', '9'] };
  const { body, url } = draftPublishingRequestOf(SETUP, draft);
  expect(new URL(url).pathname).toBe('/drafts/ab%2F..%2Fc/edit');
  expect(JSON.stringify(body)).toContain(
    JSON.stringify('"item_img_ids":["7","9"],"delete_img_ids":[],"tmp_img_ids":["",""]').slice(
      1,
      -1,
    ),
  );
});

test.each<[string, boolean, string | null, string]>([
  [
    '0:{}\n1:{"isSuccessful":true,"data":{"tempImgId":123}}\n',
    true,
    '123',
    '2・isSuccessful の値 true',
  ],
  ['{"isSuccessful":true,"data":{"tempImgId":true}}', true, null, '1・isSuccessful の値 true'],
  ['0:{}\n1:{"isSuccessful":false}', false, null, '2・isSuccessful の値 false'],
  ['', false, null, '0・isSuccessful の行 無し'],
  ['<!DOCTYPE html>', false, null, '1・isSuccessful の行 無し・HTML の頁'],
])('the reply %j', (bodyText, isAccepted, temporaryImageId, clue) => {
  expect(isServerActionAccepted(bodyText)).toBe(isAccepted);
  expect(temporaryImageIdOf(bodyText)).toBe(temporaryImageId);
  expect(serverActionReplyClueOf(bodyText)).toBe(`RSC の行 ${clue}`);
});
