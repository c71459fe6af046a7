import { useEffect, useRef, useState } from 'react';
import type { SearchedCandidate } from '#screens/catalogue/listingFieldChoices/candidateSearch.ts';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { SearchedChoiceField, SearchedChoiceLineContent } from './SearchedChoiceField.tsx';
import type { SearchCandidates } from './useChosenCandidateReading.ts';

export const samples = declareScreenSamples('searched-choices', '探して選ぶ欄', [
  sampleScene(StandardSampleScene.EMPTY, '未選択', () => (
    <Brands>
      <Brand firstValue={null} isOpenedAtStart />
    </Brands>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '選んだ値と既定', () => (
    <Brands>
      <Brand firstValue="11" />
      <BrandLines values={['11', null]} defaultValue="12" />
    </Brands>
  )),
  sampleScene(StandardSampleScene.EDGE, '読めない・選択肢にない', () => (
    <Brands>
      <Brand firstValue="99" />
      <Brand firstValue="11" searchCandidates={notReached} />
      <BrandLines values={['13', '99']} />
      <BrandLines values={['11']} searchCandidates={notReached} />
    </Brands>
  )),
]);

const BRANDS: readonly SearchedCandidate[] = [
  { listingFieldValue: '11', name: '青い帽子店', supplementText: 'アオイボウシテン' },
  { listingFieldValue: '12', name: '青山の靴', supplementText: null },
  {
    listingFieldValue: '13',
    name: '青と白の縞模様だけを作り続けている小さな織物工房',
    supplementText: 'アオトシロノシマモヨウダケヲツクリツヅケテイルチイサナオリモノコウボウ',
  },
];

const searchBrands: SearchCandidates = async (searchText, chosenValue) => {
  const candidates = BRANDS.filter((brand) => brand.name.includes(searchText));
  return {
    kind: ServerAnswerKind.DONE,
    doneBody: {
      candidates,
      matchingCount: candidates.length,
      chosenCandidate: BRANDS.find((brand) => brand.listingFieldValue === chosenValue) ?? null,
    },
  };
};

const notReached: SearchCandidates = async () => ({ kind: ServerAnswerKind.NOT_REACHED });

function Brands({ children }: { readonly children: React.ReactNode }) {
  return <div className="flex max-w-2xl flex-col gap-6">{children}</div>;
}

function useBrand(firstValue: string | null) {
  const [chosenValue, setChosenValue] = useState(firstValue);
  const [isNoneChosen, setIsNoneChosen] = useState(false);
  return {
    accessibleName: 'ブランド',
    fieldLabel: 'ブランド',
    chosenValue,
    isNoneChosen,
    onChoose: (value: string) => {
      setChosenValue(value);
      setIsNoneChosen(false);
    },
    onChooseNone: () => setIsNoneChosen(true),
  };
}

function Brand({
  firstValue,
  searchCandidates = searchBrands,
  isOpenedAtStart = false,
}: {
  readonly firstValue: string | null;
  readonly searchCandidates?: SearchCandidates;
  readonly isOpenedAtStart?: boolean;
}) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isOpenedAtStart) place.current?.querySelector('button')?.click();
  }, [isOpenedAtStart]);
  return (
    <div ref={place} className={`${surfaceClass} p-4`}>
      <SearchedChoiceField
        label="ブランド"
        searchCandidates={searchCandidates}
        isRequiredMissing={firstValue === null}
        {...useBrand(firstValue)}
      />
    </div>
  );
}

function BrandLines({
  values,
  ...inputs
}: {
  readonly values: readonly (string | null)[];
  readonly defaultValue?: string;
  readonly searchCandidates?: SearchCandidates;
}) {
  return (
    <SummaryLineList listLabel={`ブランド ${values}`} frame={SummaryListFrame.BOXED}>
      {values.map((value) => (
        <li key={value}>
          <BrandLine firstValue={value} {...inputs} />
        </li>
      ))}
    </SummaryLineList>
  );
}

function BrandLine({
  firstValue,
  defaultValue,
  searchCandidates = searchBrands,
}: {
  readonly firstValue: string | null;
  readonly defaultValue?: string;
  readonly searchCandidates?: SearchCandidates;
}) {
  return (
    <SearchedChoiceLineContent
      label="ブランド"
      searchCandidates={searchCandidates}
      defaultValue={defaultValue}
      {...useBrand(firstValue)}
    />
  );
}
