import { expect, test, vi } from 'vitest';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import {
  EndingPageHandling,
  RequestedConfirmationKind,
} from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import {
  ListingTaskState,
  PlatformAccountReleaseCause,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { sendProductTrashing, trashingConfirmationOf } from './productTrashing.ts';

const PLATFORM_NAMES = [
  { platformCode: 'MERCARI', displayName: 'メルカリ' },
  { platformCode: 'RAKUMA', displayName: 'ラクマ' },
];

function settingOf(platformCode: string, setting: object): ListingSetting {
  return {
    platformCode,
    releaseCause: null,
    listingPages: [],
    listingSwitches: [],
    ...setting,
  } as unknown as ListingSetting; // no more is read
}

const productWith = (listingSettings: readonly ListingSetting[]) => ({
  basePrice: 100,
  variations: [],
  listingSettings,
});
const pageOf = (listingPageId: number, state = PageState.OPEN) => ({ listingPageId, state });
const taskOf = (state: ListingTaskState) => ({ listingTask: { state } });

test.each([
  ['nothing is listed', [], 'この商品をゴミ箱に入れます。商品はゴミ箱から元に戻せます。', []],
  [
    'one is listed and one planned',
    [
      settingOf('RAKUMA', { listingSwitches: [taskOf(ListingTaskState.WAITING)] }),
      settingOf('MERCARI', { listingPages: [pageOf(1)] }),
    ],
    'この商品をゴミ箱に入れ、次のフリマの出品を取り下げます。商品はゴミ箱から元に戻せます。取り下げた出品は戻りません。出品の予定は戻りません。',
    ['メルカリ'],
  ],
  [
    'one is on its way, one on a marketplace without a name',
    [
      settingOf('EBAY', { listingPages: [pageOf(1)] }),
      settingOf('RAKUMA', { listingSwitches: [taskOf(ListingTaskState.IN_FLIGHT)] }),
    ],
    'この商品をゴミ箱に入れ、次のフリマの出品を取り下げます。商品はゴミ箱から元に戻せます。取り下げた出品は戻りません。',
    ['ラクマ', 'フリマ'],
  ],
  [
    'all has ended, or is not the seller’s any more',
    [
      settingOf('MERCARI', { listingPages: [pageOf(1, PageState.ENDED)] }),
      settingOf('RAKUMA', {
        releaseCause: PlatformAccountReleaseCause.TAKEN_OVER,
        listingPages: [pageOf(2)],
      }),
    ],
    'この商品をゴミ箱に入れます。商品はゴミ箱から元に戻せます。',
    [],
  ],
])('the question when %s', (_case, listingSettings, description, lines) => {
  const confirmation = trashingConfirmationOf(productWith(listingSettings), PLATFORM_NAMES);
  expect(confirmation.description).toBe(description);
  expect(confirmation.sections.flatMap((section) => section.lines)).toEqual(lines);
});

function refusalToEnd(listingPageId: number): ServerAnswer {
  return {
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'PAGE_ENDING_NOT_CONFIRMED',
    errorNumber: 'E-PRODUCT-1',
    requestedConfirmation: {
      kind: RequestedConfirmationKind.PAGE_ENDING,
      endingPages: [
        {
          listingPageId,
          listingSwitchId: 1,
          platformCode: 'MERCARI',
          handling: EndingPageHandling.END,
        },
      ],
    },
  };
}

test.each([
  ['declines at once', 1, [false], []],
  ['knows the listing', 1, [true], [false, true]],
  ['agrees to another listing', 2, [true, true], [false, true]],
  ['declines for another listing', 2, [true, false], [false]],
])('a seller who %s', async (_case, endingPageId, answers, sent) => {
  const askUser = vi.fn<(confirmation: Confirmation) => Promise<boolean>>();
  for (const answer of answers) askUser.mockResolvedValueOnce(answer);
  const trash = vi.fn(
    async (isConfirmed: boolean): Promise<ServerAnswer> =>
      isConfirmed ? { kind: ServerAnswerKind.DONE, doneBody: null } : refusalToEnd(endingPageId),
  );
  const { end } = await sendProductTrashing({
    product: productWith([settingOf('MERCARI', { listingPages: [pageOf(1)] })]),
    platformNames: PLATFORM_NAMES,
    trash,
    askUser,
  });
  expect(trash.mock.calls.flat()).toEqual(sent);
  expect(askUser).toHaveBeenCalledTimes(answers.length);
  expect(end).toBe(answers.at(-1) ? 'ANSWERED' : 'DECLINED');
});
