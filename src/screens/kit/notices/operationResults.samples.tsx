import {
  type OperationResult,
  type OperationResultPhrasing,
  summarizeOperationResults,
} from '#screens/catalogue/notices/operationResultPolicy.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { OperationResultList } from './OperationResultList.tsx';

export const samples = declareScreenSamples('operation-results', '操作の対象の一覧', [
  sampleScene(StandardSampleScene.EMPTY, '対象なし', () => (
    <OperationResultList
      summary={summarizeOperationResults([])}
      headings={{ included: '変えられる商品', excluded: '変えられない商品' }}
    />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '価格の一括変更', () => (
    <OperationResultList
      summary={summarizeOperationResults(RESULTS)}
      phrasing={PHRASING}
      countSentenceParts={{
        before: '選んだ 7 件のうち ',
        figure: '3 件',
        after: 'の価格を変えます。',
      }}
      productOpeningOf={() => ({ path: '/screens/listing/12', label: '商品を開く' })}
    />
  )),
  sampleScene(StandardSampleScene.EDGE, 'ほかの一括と長い名前', () => (
    <div className="flex flex-col gap-6">
      <OperationResultList
        summary={summarizeOperationResults([includedResult(LONG_NAME)])}
        phrasing={{ ...PHRASING, setAsideListingsLabel: '取り下げない出品' }}
        setAsideGroups={[
          {
            notice: {
              text: 'ほかの一括の順番を待っています（E-BULK-104）。',
              errorNumber: 'E-BULK-104',
            },
            count: 128,
            names: [LONG_NAME, 'https://example.com/a-very-long-name-without-any-break/0123456789'],
          },
        ]}
        setAsideListingGroups={[
          {
            notice: {
              text: '解除したアカウントの出品です。「設定」で確かめられます。',
              errorNumber: 'E-PRODUCT-118',
              screenLink: { label: '「設定」', screenPath: '/screens/settings' },
            },
            count: 1,
            names: ['レザートートバッグ'],
          },
        ]}
      />
      <OperationResultList
        summary={summarizeOperationResults(RESULTS)}
        headings={{ included: '変えられる商品', excluded: '変えられない商品' }}
      />
    </div>
  )),
]);

const LONG_NAME =
  'ヴィンテージ 1980 年代 フランス製 リネン混 ワークジャケット インディゴ染め XL ほぼ未使用';

const PHRASING: OperationResultPhrasing = {
  countSentence: '選んだ 7 件のうち 3 件の価格を変えます。',
  excludedCountLabel: '4 件は変えません',
  includedNamesLabel: '価格を変える商品を見る',
};

const RESULTS: readonly OperationResult[] = [
  includedResult('ウール混 チェスターコート'),
  includedResult('レザートートバッグ'),
  includedResult('陶器の花瓶（大）'),
  excludedResult('デニムジャケット M', '取引中の商品は変えられません。'),
  excludedResult('丸メガネ', '取引中の商品は変えられません。'),
  excludedResult('革靴 26.5 cm', '取引中の商品は変えられません。'),
  excludedResult('手編みのマフラー', 'フリマで決まった最低価格を下回ります。'),
];

function includedResult(targetName: string): OperationResult {
  return { targetName, exclusion: null };
}

function excludedResult(targetName: string, reasonText: string): OperationResult {
  return { targetName, exclusion: { reasonText, errorNumber: 'E-PRODUCT-115' } };
}
