import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { DEMO_SELLER } from '#local/selvioServer/sellerState.ts';
import { newAccessToken, newRefreshToken } from '#local/selvioServer/sellerTokens.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { serverBridgeOf } from '#local/selvioServer/serverBridge.ts';
import { createWindowSelvioServerClient } from '#screens/session/screenHost/windowSelvioServerClient.ts';
import { storeTokens } from '#screens/session/selvioSession/storedTokens.ts';
import { loadContactDraft, saveContactDraft } from './contactDraft.ts';
import { createInquiryPorts, type InquiryPorts } from './contactInquiry.ts';
import { inquiryProblemOf, notSentTextOf } from './inquiryTexts.ts';

const INQUIRY = {
  name: '佐藤 花子',
  email: 'hanako@selvio.example',
  subject: '売却',
  message: '取り下げが遅れます。',
  website: '',
};

let server: SelvioServer;
let ports: InquiryPorts;

beforeEach(async () => {
  server = await startSelvioServer();
  vi.stubGlobal('selvioBridge', serverBridgeOf(server.address));
  vi.stubGlobal('localStorage', newMemoryStorage());
  storeTokens({
    accessToken: newAccessToken(DEMO_SELLER.userId, 60),
    refreshToken: newRefreshToken(DEMO_SELLER.userId),
  });
  ports = createInquiryPorts({ createServerClient: createWindowSelvioServerClient });
});

afterEach(async () => {
  vi.unstubAllGlobals();
  await server.close();
});

test('an inquiry reaches the support with the address of the account', async () => {
  expect(await ports.fetchContactDefaults()).toEqual({ name: '', email: DEMO_SELLER.username });
  expect(await ports.submitInquiry(INQUIRY)).toEqual({ ok: true });

  await server.close();
  expect(await ports.fetchContactDefaults()).toBeNull();
  expect(await ports.submitInquiry(INQUIRY)).toMatchObject({ ok: false, status: 503 });
});

test.each([
  ['{"detail":"停止中です。","email":["不正です。"]}', '停止中です。'],
  ['{"code":7,"name":[],"email":["不正です。"]}', '不正です。'],
  ['{"email":"不正です。"}', '不正です。'],
  ['{"email":[{}]}', '入力内容に誤りがあります。'],
  ['<html>', '入力内容に誤りがあります。'],
])('a refusal with the body %s says %s', async (body, text) => {
  await ports.fetchContactDefaults();
  vi.stubGlobal('fetch', async () => new Response(body, { status: 400 }));
  const sending = await ports.submitInquiry(INQUIRY);
  expect(!sending.ok && notSentTextOf(sending, true)).toBe(text);
});

test('the first field that lacks something is told', () => {
  expect(inquiryProblemOf({ ...INQUIRY, subject: '', name: '' })).toMatch('件名');
  expect(inquiryProblemOf({ ...INQUIRY, message: '九文字の問い合わせ' })).toMatch('10文字以上');
  expect(inquiryProblemOf(INQUIRY)).toBeNull();
});

test('a draft is found by its own seller until nothing is left of it', () => {
  const draft = { subject: '', message: '書きかけ' };
  saveContactDraft('7', draft);
  expect([loadContactDraft('7'), loadContactDraft('8'), loadContactDraft(null)]).toEqual([
    draft,
    null,
    null,
  ]);
  saveContactDraft('7', { subject: ' ', message: '\n' });
  expect(localStorage.getItem('selvio.contactDraft.v1.7')).toBeNull();

  localStorage.setItem('selvio.contactDraft.v1.7', '{"subject":');
  expect(loadContactDraft('7')).toBeNull();
});
