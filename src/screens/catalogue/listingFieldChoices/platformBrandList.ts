import type { PlatformBrand } from '#executor/jobs/adapterPorts/researchPorts.ts';
import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import {
  PlatformBrandsNotReadReason,
  type platformBrandsAnswerOf,
} from '#executor/requests/platformBrandsRequest.ts';
import {
  matchingChoicesOf,
  SearchableChoicesStateKind,
} from '#screens/catalogue/choices/searchableChoices.ts';
import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { platformFailureInquiryLineOf } from '#screens/catalogue/guides/inquiryLine.ts';
import { withTextValues } from '#screens/catalogue/guides/textValues.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SearchedCandidate, SearchedCandidates } from './candidateSearch.ts';
import type { CandidatesPort } from './categoryFit.ts';
import {
  ListingFieldCandidateKind,
  type ListingFieldCandidates,
} from './listingFieldCandidates.ts';
import { LISTING_FIELD_CANDIDATES_READING_TEXT } from './listingFieldChoiceWay.ts';

export enum PlatformBrandListReadingKind {
  READING = 'READING',
  READ = 'READ',
  NOT_READ = 'NOT_READ',
  /** Outside the desktop application nobody can read the marketplace's brands. */
  NOT_ON_PC = 'NOT_ON_PC',
}

export type PlatformBrandListReading =
  | {
      readonly kind: PlatformBrandListReadingKind.READING | PlatformBrandListReadingKind.NOT_ON_PC;
    }
  | {
      readonly kind: PlatformBrandListReadingKind.READ;
      readonly platformBrands: readonly PlatformBrand[];
    }
  | {
      readonly kind: PlatformBrandListReadingKind.NOT_READ;
      readonly failureNotice: CustomerNotice;
    };

/** What became of the request to the executor, which alone reaches the marketplace. */
type PlatformBrandsRequestResult =
  | {
      readonly isAnswered: true;
      readonly executorAnswer: {
        readonly platformBrands: NonNullable<ReturnType<typeof platformBrandsAnswerOf>>;
      };
    }
  | { readonly isAnswered: false; readonly failureNotice: CustomerNotice };

export const BRAND_LIST_ONLY_ON_PC_TEXT = 'メイン PC の Selvio で選べます。';

/** For a reading that threw. */
export const BRAND_LIST_NOT_FINISHED_READING: PlatformBrandListReading = {
  kind: PlatformBrandListReadingKind.NOT_READ,
  failureNotice: {
    text: ListingScreenErrorNumber.BRAND_LIST_READING_NOT_FINISHED.customerGuide,
    errorNumber: ListingScreenErrorNumber.BRAND_LIST_READING_NOT_FINISHED.number,
  },
};

export function platformBrandListReadingOf(
  result: PlatformBrandsRequestResult,
  platformName: string,
): PlatformBrandListReading {
  if (!result.isAnswered) {
    return {
      kind: PlatformBrandListReadingKind.NOT_READ,
      failureNotice: result.failureNotice,
    };
  }
  const { platformBrands: answer } = result.executorAnswer;
  if (answer.isRead) {
    return {
      kind: PlatformBrandListReadingKind.READ,
      platformBrands: answer.platformBrands,
    };
  }
  const { errorNumber, notReadReason } = answer;
  const executorGuide =
    notReadReason === PlatformBrandsNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED
      ? undefined
      : Object.values(AssemblyErrorNumber).find((entry) => entry.number === errorNumber)
          ?.customerGuide;
  return {
    kind: PlatformBrandListReadingKind.NOT_READ,
    failureNotice: {
      text: executorGuide ?? platformCallFailureTextOf(errorNumber, platformName),
      errorNumber,
    },
  };
}

export function brandListCandidatesOf(reading: PlatformBrandListReading): ListingFieldCandidates {
  switch (reading.kind) {
    case PlatformBrandListReadingKind.READ:
      return { kind: ListingFieldCandidateKind.SEARCHED_CHOICES };
    case PlatformBrandListReadingKind.NOT_READ:
      return {
        kind: ListingFieldCandidateKind.CHOICES,
        choicesState: {
          kind: SearchableChoicesStateKind.NOT_CHOOSABLE,
          notice: reading.failureNotice,
          tone: 'danger',
        },
      };
    case PlatformBrandListReadingKind.READING:
      return {
        kind: ListingFieldCandidateKind.GUIDE,
        guideText: LISTING_FIELD_CANDIDATES_READING_TEXT,
      };
    case PlatformBrandListReadingKind.NOT_ON_PC:
      return { kind: ListingFieldCandidateKind.GUIDE, guideText: BRAND_LIST_ONLY_ON_PC_TEXT };
  }
}

/** Searches a list that was read as a whole, in place of the server. */
export function brandListCandidatesPortOf(
  platformBrands: readonly PlatformBrand[],
): CandidatesPort {
  return {
    searchListingFieldCandidates: async ({ searchText, chosenValue }) => ({
      kind: ServerAnswerKind.DONE,
      doneBody: searchedBrandCandidatesOf(platformBrands, searchText, chosenValue),
    }),
  };
}

/** Hiragana and katakana count as the same, in what was typed and in the brands' names. */
export function searchedBrandCandidatesOf(
  platformBrands: readonly PlatformBrand[],
  searchText: string,
  chosenValue: string | null,
): SearchedCandidates {
  const chosenBrand = platformBrands.find((brand) => brand.externalBrandId === chosenValue);
  const chosenCandidate = chosenBrand ? candidateOf(chosenBrand) : null;
  if (searchText.trim() === '') return { matchingCount: 0, candidates: [], chosenCandidate };
  const choices = platformBrands.map((brand) => ({
    choiceValue: brand.externalBrandId,
    label: katakanaOf(brand.brandName),
    supplementText: katakanaOf(otherNamesOf(brand) ?? ''),
    groupLabel: null,
    brand,
  }));
  const { matchingCount, shownChoices } = matchingChoicesOf(choices, katakanaOf(searchText));
  return {
    matchingCount,
    candidates: shownChoices.map(({ brand }) => candidateOf(brand)),
    chosenCandidate,
  };
}

function platformCallFailureTextOf(errorNumber: string, platformName: string): string {
  const { customerGuide } = ListingScreenErrorNumber.BRAND_LIST_PLATFORM_CALL_FAILED;
  return (
    withTextValues(customerGuide, { platformName }) + platformFailureInquiryLineOf(errorNumber)
  );
}

function candidateOf(brand: PlatformBrand): SearchedCandidate {
  return {
    listingFieldValue: brand.externalBrandId,
    name: brand.brandName,
    supplementText: otherNamesOf(brand),
  };
}

function otherNamesOf({ brandName, brandNameKana, brandNameEnglish }: PlatformBrand) {
  const names = [brandNameKana, brandNameEnglish].filter((name) => name && name !== brandName);
  return names.join('・') || null;
}

function katakanaOf(text: string): string {
  return text.replace(/[\u3041-\u3096]/g, (character) =>
    String.fromCharCode(character.charCodeAt(0) + KATAKANA_DISTANCE),
  );
}

/** From a hiragana to its katakana, in code points. */
const KATAKANA_DISTANCE = 0x60;
