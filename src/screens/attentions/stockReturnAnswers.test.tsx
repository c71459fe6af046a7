import type { ReactNode } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import { PageStopCause } from '#screens/catalogue/product/listingStateEnums.ts';
import { AttentionQuestionKind } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { Attention, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { CancellationQuestionKind } from '#screens/catalogue/product/stockReturnQuestion.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import { doneOf, NOT_REACHED } from '#screens/notifications/sampleNotifications.ts';
import {
  samplePageOf,
  samplePlatformProductOf,
} from '#screens/product/platforms/samplePlatformProduct.ts';
import { SAMPLE_SCREEN_PRODUCT } from '#screens/product/sampleProductScreen.ts';
import type { AttentionAnswerServerPort } from '#screens/server/attentions/attentionAnswerServer.ts';
import { AnswerSheetOfOpening } from './AnswerSheetOfOpening.tsx';
import { NotificationAnswerWindowKind } from './notificationAnswerOpening.ts';
import type { NotificationAnswerPorts } from './notificationScreenPorts.ts';
import { StockReturnFollowUp } from './StockReturnFollowUp.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const SOLD_VARIATION = { variationId: 1, productName: 'コート', variationName: null, stock: 0 };
const QUESTION: Attention = {
  kind: AttentionKind.SALE_CANCELLATION_REPLY_AWAITED,
  serverKindText: '',
  subjectKind: AttentionSubjectKind.SALE_CANCELLATION,
  subjectId: 3,
  platformAccountId: 1,
  warningContentHash: null,
  isFailureRetryable: false,
  cancellationQuestion: {
    questionKind: CancellationQuestionKind.ASK_WHETHER_TO_RETURN_STOCK,
    cancelledQuantity: 1,
    soldVariation: SOLD_VARIATION,
    isSoldVariationDeleted: false,
    isBundleVariation: false,
    returnDestinations: [],
    componentReturnQuestions: [],
    listingSwitchChoices: [],
  },
};

/** The server takes the answer; the screen may hear nothing of it. */
function portsOf(isAnswerLost: boolean, attentions: readonly Attention[]): NotificationAnswerPorts {
  let product: ProductDetail = { ...SAMPLE_SCREEN_PRODUCT, attentions };
  return {
    productReadingPort: { readProduct: async () => doneOf(product) },
    attentionAnswerPorts: {
      attentionAnswerServerPort: createScriptedScreenPort<AttentionAnswerServerPort>({
        answerStockReturn: async () => {
          product = { ...product, attentions: [] };
          if (isAnswerLost) return NOT_REACHED;
          return doneOf({
            returnedQuantity: 1,
            relistedListingSwitches: [],
            resumedListingSwitches: [],
            excludedListingSwitches: [],
          });
        },
      }),
    },
    bundleRequestAnswerPorts: { bundleRequestAnswerServerPort: createScriptedScreenPort({}) },
  };
}

const windowOf = (ports: NotificationAnswerPorts) => (
  <AnswerSheetOfOpening
    opening={{
      kind: NotificationAnswerWindowKind.ATTENTION_ANSWER,
      productId: 7,
      questionKind: AttentionQuestionKind.SALE_CANCELLATION,
      subjectId: 3,
      platformName: 'メルカリ',
      platformCode: 'MERCARI',
    }}
    ports={{ answerPorts: ports }}
    onClosed={() => {}}
  />
);
const followUpOf = (ports: NotificationAnswerPorts) => (
  <StockReturnFollowUp
    opening={{ productId: 7, saleCancellationId: 3, recordedText: '記録しました。' }}
    fallbackText="あとで選んでください。"
    ports={ports}
    onClose={() => {}}
  />
);

test.each<[string, (ports: NotificationAnswerPorts) => ReactNode, boolean, RegExp]>([
  ['a notification', windowOf, false, /^選んだ内容を送りました。$/],
  ['a recorded cancellation', followUpOf, false, /^選んだ内容を送りました。$/],
  ['a recorded cancellation with a lost answer', followUpOf, true, /もう対応の必要がありません/],
])('the stock comes back after %s', async (_name, drawn, isAnswerLost, text) => {
  draw(drawn(portsOf(isAnswerLost, [QUESTION])));
  await page.getByRole('radio').first().click();
  await button('この内容で送る').click();
  await expect.element(page.getByText(text)).toBeVisible();
  await expect.element(button('この内容で送る')).not.toBeInTheDocument();
});

test.each([windowOf, followUpOf])(
  'a piece put back by hand meanwhile does not count twice, also while the line is down, case %#',
  async (drawn) => {
    const questionAt = (stock: number): Attention => ({
      ...QUESTION,
      cancellationQuestion: QUESTION.cancellationQuestion && {
        ...QUESTION.cancellationQuestion,
        soldVariation: { ...SOLD_VARIATION, stock },
      },
    });
    let stock = 0;
    let isLineDown = false;
    const readProduct = async () =>
      isLineDown
        ? NOT_REACHED
        : doneOf({ ...SAMPLE_SCREEN_PRODUCT, attentions: [questionAt(stock)] });
    draw(drawn({ ...portsOf(false, []), productReadingPort: { readProduct } }));
    await page.viewport(390, 300);
    await page.getByRole('radio').first().click();
    stock = 1;
    isLineDown = true;
    await button('この内容で送る').click();
    await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
    isLineDown = false;
    await button('この内容で送る').click();
    await expect.element(page.getByRole('alert')).toMatchTextContent(/在庫か出品先が変わりました/);
    // The notice is in view: nobody would look for it above the choices, which the next press sends.
    await expect.element(page.getByRole('alert')).toBeInViewport();
    await expect.element(page.getByText(/戻すと 2 になります/)).toBeVisible();
    await button('この内容で送る').click();
    await expect.element(page.getByText(/^選んだ内容を送りました。$/)).toBeVisible();
  },
);

test.each([windowOf, followUpOf])(
  'nothing of a bundle comes back before the seller sees what goes on sale with it, case %#',
  async (drawn) => {
    const inBundle = { ...SOLD_VARIATION, variationId: 2, productName: '靴' };
    const bundle: ProductDetail = {
      ...SAMPLE_SCREEN_PRODUCT,
      bundlePage: {
        platformCode: 'MERCARI',
        components: [
          { componentVariationId: 2, productId: 8, productName: '靴', quantityPerSet: 1 },
        ],
      },
      attentions: [
        {
          ...QUESTION,
          cancellationQuestion: QUESTION.cancellationQuestion && {
            ...QUESTION.cancellationQuestion,
            isBundleVariation: true,
            returnDestinations: [inBundle],
          },
        },
      ],
    };
    const shoes = samplePlatformProductOf({
      MERCARI_SHOPS: {
        listingSwitches: [{ variationId: 2, isOn: true }],
        listingPages: [
          samplePageOf({
            stopCause: PageStopCause.STOCK_OUT,
            listedVariations: [
              {
                listedVariationId: 4,
                variationId: 2,
                variationName: null,
                isRemoved: false,
                isListingSwitchOn: true,
                variationStock: 0,
              },
            ],
          }),
        ],
      },
    });
    const shoesAnswer = Promise.withResolvers<void>();
    const readProduct = async (productId: number) => {
      if (productId !== 8) return doneOf(bundle);
      await shoesAnswer.promise;
      return doneOf(shoes);
    };
    draw(drawn({ ...portsOf(false, []), productReadingPort: { readProduct } }));
    await page.getByRole('radio').first().click();
    await expect.element(button('この内容で送る')).toBeDisabled();
    shoesAnswer.resolve();
    await expect.element(page.getByText(/（靴）: .*販売を再開します/)).toBeVisible();
    await button('この内容で送る').click();
    await expect.element(page.getByText(/^選んだ内容を送りました。$/)).toBeVisible();
  },
);

test.each([
  [windowOf, /もう対応の必要がありません/],
  [followUpOf, /^あとで選んでください。$/],
])('nothing is asked that was settled meanwhile, case %#', async (drawn, text) => {
  draw(drawn(portsOf(false, [])));
  await expect.element(page.getByText(text)).toBeVisible();
});
