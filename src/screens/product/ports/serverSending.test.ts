import { expect, onTestFinished, test, vi } from 'vitest';
import {
  CountConfirmationStage,
  EndingPageHandling,
  RequestedConfirmationKind,
} from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  confirmStoreSnapshot,
  settleConfirmation,
} from '#screens/kit/confirmDialog/confirmDialog.ts';
import {
  sendWithRequestedConfirmation,
  sendWithRequestedCountConfirmation,
} from '#screens/server/product/requestedConfirmationSending.ts';
import { UNCONNECTED_SELVIO_APP_SCREEN_HOST } from '#screens/session/screenHost/screenHost.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import {
  createListingScreenPorts,
  isListingScreenDisconnection,
} from './createListingScreenPorts.ts';
import { chooseListingDestination } from './destinationChoosing.ts';
import { rememberingCategoryAttributeFieldsPort } from './rememberingCategoryAttributeFieldsPort.ts';

const done = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
const refused = {
  kind: ServerAnswerKind.REFUSED,
  refusalReason: 'NOT_CONFIRMED',
  errorNumber: 'E-OTHER-001',
} as const;
const endingPage = {
  listingPageId: 1,
  listingSwitchId: 2,
  platformCode: 'MERCARI',
  handling: EndingPageHandling.END,
};

test('two changes that would end listings ask one after the other, and each gets its own answer', async () => {
  const send = async (isConfirmed: boolean): Promise<ServerAnswer<null>> =>
    isConfirmed
      ? done
      : {
          ...refused,
          requestedConfirmation: {
            kind: RequestedConfirmationKind.PAGE_ENDING,
            endingPages: [endingPage],
          },
        };
  const stock = sendWithRequestedConfirmation(send, []);
  const allocation = sendWithRequestedConfirmation(send, []);
  await vi.waitFor(() => expect(confirmStoreSnapshot().open).toBe(true));
  settleConfirmation(false);
  settleConfirmation(true);
  expect(await stock).toEqual({ end: 'DECLINED', notice: null });
  expect(await allocation).toEqual({ end: 'SAVED', notice: null, doneBody: null });
});

test('a count that needs no question is sent back at once, three times at most', async () => {
  const sentCounts: (number | null)[] = [];
  const outcome = await sendWithRequestedCountConfirmation(
    async (confirmedCount): Promise<ServerAnswer<null>> => {
      sentCounts.push(confirmedCount);
      const count = sentCounts.length;
      const stage = CountConfirmationStage.COUNT_CHANGED;
      return { ...refused, requestedCountConfirmation: { stage, count } };
    },
    () => null,
  );
  expect(sentCounts).toEqual([null, 1, 2]);
  expect(outcome).toMatchObject({ end: 'REFUSED', notice: { errorNumber: 'E-OTHER-001' } });
});

test('a marketplace that can not be added to the selected ones is no destination', async () => {
  const createListingSetting = vi.fn(async () => done);
  const choose = (addSelectedPlatforms?: () => Promise<ServerAnswer<null>>) =>
    chooseListingDestination(
      { createListingSetting, ...(addSelectedPlatforms && { addSelectedPlatforms }) },
      { productId: 1, platformCode: 'RAKUMA', addsSelectedPlatform: true },
    );
  expect((await choose()).kind).toBe(ServerAnswerKind.NOT_REACHED);
  expect((await choose(async () => refused)).kind).toBe(ServerAnswerKind.REFUSED);
  expect(createListingSetting).not.toHaveBeenCalled();
  expect((await choose(async () => done)).kind).toBe(ServerAnswerKind.DONE);
});

test('the details of a category are read once, but again after a failure', async () => {
  const fieldsOfCategory = { listingFieldForm: null, categoryAttributeFields: [] };
  const readCategoryAttributeFields = vi
    .fn<() => Promise<ServerAnswer<typeof fieldsOfCategory>>>()
    .mockResolvedValue({ kind: ServerAnswerKind.DONE, doneBody: fieldsOfCategory })
    .mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED });
  const port = rememberingCategoryAttributeFieldsPort({ readCategoryAttributeFields });
  const read = () => port.readCategoryAttributeFields('MERCARI', '1');
  await Promise.all([read(), read()]);
  expect(readCategoryAttributeFields).toHaveBeenCalledTimes(1);
  await Promise.all([read(), read()]);
  expect((await read()).kind).toBe(ServerAnswerKind.DONE);
  expect(readCategoryAttributeFields).toHaveBeenCalledTimes(2);
});

test('the long lists are read once an hour, however many products are opened', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const send = vi.fn<SelvioServerClient['send']>(async () => ({
    isReached: true,
    httpStatus: 200,
    answerBody: { category_options: [] },
  }));
  const serverClient: SelvioServerClient = Object.create(SelvioServerClient.prototype, {
    send: { value: send },
  });
  const host = {
    ...UNCONNECTED_SELVIO_APP_SCREEN_HOST,
    hostKind: ScreenHostKind.WEB_SCREEN,
    createServerClient: () => ({ isCreated: true, serverClient }) as const,
  };
  const openProduct = async () => {
    const ports = createListingScreenPorts(host);
    if (isListingScreenDisconnection(ports)) throw new Error(ports.cause);
    await ports.listingFieldOptionsPort?.readCategoryOptions('RAKUMA');
  };
  await openProduct();
  await openProduct();
  expect(send).toHaveBeenCalledTimes(1);
  vi.setSystemTime(Date.now() + 3_600_000);
  await openProduct();
  expect(send).toHaveBeenCalledTimes(2);
});
