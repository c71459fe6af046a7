import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import {
  type ProductComment,
  ProductCommentDeletionOutcomeKind,
  ProductCommentReplyOutcomeKind,
  type ProductCommentsReading,
} from '../ports/productCommentOutcomes.ts';
import { ProductCommentsSection } from './ProductCommentsSection.tsx';

const DECLARED_PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ', maxPublicCommentLength: 1000 },
  { platformCode: 'RAKUMA', platformName: 'ラクマ', maxPublicCommentLength: 300 },
];

const PRODUCT = {
  productId: 2,
  listingSettings: DECLARED_PLATFORMS.map(({ platformCode }, index) => ({
    platformCode,
    platformAccountId: index + 1,
    releaseCause: null,
    listingPages: [
      { listingPageId: index + 1, externalItemId: `m${index}`, state: PageState.OPEN },
    ],
  })),
} as unknown as ProductDetail; // no more is shown

const COMMENTS: readonly ProductComment[] = [
  comment('1', 'はじめまして。着丈を教えていただけますか？', '紅茶'),
  comment('2', 'コメントありがとうございます。\n平置きで 68cm です。', null),
  { ...comment('3', '（削除済み）', '紅茶'), isDeletedBySeller: true },
  comment('4', 'お値下げは可能でしょうか？', null, false),
];

const account = new SavingAccount({ tellUnsaved: () => {} });

function Section({ readings }: { readonly readings: readonly ProductCommentsReading[] }) {
  return (
    <DeclaredPlatformNamesProvider declaredPlatforms={DECLARED_PLATFORMS}>
      <ProductCommentsSection
        product={PRODUCT}
        account={account}
        ports={{
          productCommentsPort: {
            readPublicComments: async ({ platformAccountId }) =>
              readings[platformAccountId - 1] ?? { isRead: true, comments: [] },
            deletePublicComment: async () => ({ kind: ProductCommentDeletionOutcomeKind.DELETED }),
          },
          productCommentReplyPort: {
            sendReply: async () => ({ kind: ProductCommentReplyOutcomeKind.SENT }),
          },
        }}
      />
    </DeclaredPlatformNamesProvider>
  );
}

export const samples = declareScreenSamples('product-comments', '商品コメント', [
  sampleScene(StandardSampleScene.EMPTY, 'コメントなし', () => <Section readings={[]} />),
  sampleScene(StandardSampleScene.TYPICAL, '質問が来ている', () => (
    <Section readings={[{ isRead: true, comments: COMMENTS }]} />
  )),
  sampleScene(StandardSampleScene.EDGE, '長いコメントと、読めなかったフリマ', () => (
    <Section
      readings={[
        {
          isRead: false,
          failureNotice: {
            text: 'フリマからコメントを読み込めませんでした。「再読み込み」を押してください。続く場合は、設定の画面でフリマのログインをご確認ください。解決しない場合は、エラー番号（E-ADAPTER-101）を添えてお問い合わせください。',
            errorNumber: 'E-ADAPTER-101',
          },
        },
        {
          isRead: true,
          comments: [comment('5', 'https://example.com/'.padEnd(140, 'a'), '長い名前'.repeat(12))],
        },
      ]}
    />
  )),
]);

/** A comment, by the seller unless a name is given. */
function comment(
  externalCommentId: string,
  body: string,
  writerName: string | null,
  isWrittenBySeller = writerName === null,
): ProductComment {
  return {
    externalCommentId,
    body,
    writerName,
    isWrittenBySeller,
    postedAt: `2025-12-0${externalCommentId}T03:05:00Z`,
    isDeletedBySeller: false,
  };
}
