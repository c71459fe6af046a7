import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { summarizeOperationResults } from '#screens/catalogue/notices/operationResultPolicy.ts';
import { OperationResultList } from './OperationResultList.tsx';

const WAITING = {
  notice: { text: '順番を待っています。', errorNumber: 'E-BULK-104' },
  count: 2,
  names: ['丸メガネ', '革靴'],
};

test.each([
  { setAside: 'nothing', groups: {}, headings: [] },
  { setAside: 'products', groups: { setAsideGroups: [WAITING] }, headings: ['変えない商品'] },
  { setAside: 'listings', groups: { setAsideListingGroups: [WAITING] }, headings: ['残る出品'] },
])('with $setAside set aside the headings are $headings', ({ groups, headings }) => {
  draw(
    <OperationResultList
      summary={summarizeOperationResults([{ targetName: 'コート', exclusion: null }])}
      phrasing={{
        countSentence: '1 件の価格を変えます。',
        excludedCountLabel: '変えない商品',
        setAsideListingsLabel: '残る出品',
        includedNamesLabel: '変える商品',
      }}
      {...groups}
    />,
  );
  const shown = page.getByRole('heading').elements();
  expect(shown.map((heading) => heading.textContent)).toEqual(headings);
  expect(page.getByText('丸メガネ・革靴').elements()).toHaveLength(headings.length);
});
