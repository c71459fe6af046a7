import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import {
  allCounterpartsOf,
  type Counterpart,
  CounterpartKind,
  type CounterpartListing,
  counterpartIdentityTextOf,
  counterpartListingOfShown,
  type ListingReference,
  listingIdentityTextOf,
  listingMemberTextOf,
  QUESTIONED_COUNTERPART_LIMIT,
  type SameItemReviewPlan,
} from './sameItemReviewPlan.ts';

export enum SameItemAnswer {
  SAME_ITEM = 'SAME_ITEM',
  DIFFERENT_ITEM = 'DIFFERENT_ITEM',
}

export type SameItemQuestion = {
  readonly listing: ListingSnapshot;
  readonly counterpart: Counterpart;
};

/** Kept on the device in this form. */
export type ReviewAnswer = {
  readonly listing: ListingReference;
  readonly counterpartIdentityText: string;
  readonly answer: SameItemAnswer;
};

/** What the answers make of the listings: groups of one item each. */
export type SameItemAnswerState = {
  readonly reviewPlan: SameItemReviewPlan;
  /** Only those that could still change something when they were given. */
  readonly answers: readonly ReviewAnswer[];
  readonly groupsByMember: ReadonlyMap<string, MemberGroup>;
  /** Listings that are said to be the same item as a counterpart. They are asked about no further one. */
  readonly memberTextsWithSameAnswer: ReadonlySet<string>;
};

type MemberGroup = {
  readonly members: readonly Member[];
  /** Members of other groups that the seller has told apart from this one. */
  readonly differentMemberTexts: readonly string[];
};

type Member = { readonly memberText: string } & (
  | { readonly productId: number; readonly listing: null }
  | { readonly productId: null; readonly listing: CounterpartListing }
);

export type SameItemGroup = {
  readonly productId: number | null;
  readonly listingIdentityTexts: readonly string[];
  readonly listings: readonly CounterpartListing[];
};

/** Earlier answers win over later ones that don't go with them. */
export function answerStateOf(
  reviewPlan: SameItemReviewPlan,
  givenAnswers: readonly ReviewAnswer[],
): SameItemAnswerState {
  const answers: ReviewAnswer[] = [];
  const groupsByMember = new Map(undecidedGroupsOf(reviewPlan));
  const memberTextsWithSameAnswer = new Set<string>();
  const state = { reviewPlan, answers, groupsByMember, memberTextsWithSameAnswer };
  const pairMates = new Map(
    reviewPlan.nearCertainPairs.flatMap(({ leftListing, rightListing }) => [
      [listingMemberTextOf(leftListing), listingMemberTextOf(rightListing)],
      [listingMemberTextOf(rightListing), listingMemberTextOf(leftListing)],
    ]),
  );
  const decidedMateTexts: string[] = [];
  for (const given of givenAnswers) {
    const { answer, counterpartIdentityText: counterpartText, listing } = given;
    const listingText = listingMemberTextOf(listing);
    const listingGroup = groupsByMember.get(listingText);
    const counterpartGroup = groupsByMember.get(counterpartText);
    const isPair = pairMates.get(listingText) === counterpartText;
    // Other answers may have made the pair one item before: gathering it decides both listings all the same.
    const isGatheredAnew =
      isPair && answer === SameItemAnswer.SAME_ITEM && listingGroup === counterpartGroup;
    if (
      !listingGroup ||
      !counterpartGroup ||
      !allCounterpartsOf(reviewPlan, listing).some(
        (counterpart) => counterpartIdentityTextOf(counterpart) === counterpartText,
      ) ||
      (isClosed(state, listingText, counterpartText) && !isGatheredAnew)
    ) {
      continue;
    }
    answers.push(given);
    if (answer === SameItemAnswer.DIFFERENT_ITEM) {
      setGroup(groupsByMember, {
        ...listingGroup,
        differentMemberTexts: [...listingGroup.differentMemberTexts, counterpartText],
      });
      setGroup(groupsByMember, {
        ...counterpartGroup,
        differentMemberTexts: [...counterpartGroup.differentMemberTexts, listingText],
      });
      continue;
    }
    if (!isGatheredAnew) {
      setGroup(groupsByMember, {
        members: [...listingGroup.members, ...counterpartGroup.members],
        differentMemberTexts: [
          ...listingGroup.differentMemberTexts,
          ...counterpartGroup.differentMemberTexts,
        ],
      });
    }
    memberTextsWithSameAnswer.add(listingText);
    if (isPair) decidedMateTexts.push(counterpartText);
  }
  // Neither listing of a pair is asked one by one, so one answer decides both. What has been said about
  // the other one still counts: it may bring both to a product.
  for (const mateText of decidedMateTexts) memberTextsWithSameAnswer.add(mateText);
  return state;
}

/** The likeliest counterparts that no other listing of its marketplace has taken: ten may share one title. */
export function questionedCounterpartsOf(
  { groupsByMember, reviewPlan }: Pick<SameItemAnswerState, 'groupsByMember' | 'reviewPlan'>,
  listing: ListingSnapshot,
): readonly Counterpart[] {
  const listingText = listingMemberTextOf(listing);
  const toldApart = groupsByMember.get(listingText)?.differentMemberTexts ?? [];
  const isTaken = (counterpartText: string) =>
    groupsByMember
      .get(counterpartText)
      ?.members.some(
        (one) =>
          one.memberText !== listingText && one.listing?.platformCode === listing.platformCode,
      );
  return allCounterpartsOf(reviewPlan, listing)
    .values()
    .filter((counterpart) => {
      const text = counterpartIdentityTextOf(counterpart);
      return toldApart.includes(text) || !isTaken(text);
    })
    .take(QUESTIONED_COUNTERPART_LIMIT)
    .toArray();
}

export function openQuestionsOfListing(
  state: SameItemAnswerState,
  listing: ListingSnapshot,
): readonly SameItemQuestion[] {
  const listingText = listingMemberTextOf(listing);
  return questionedCounterpartsOf(state, listing)
    .filter((counterpart) => !isClosed(state, listingText, counterpartIdentityTextOf(counterpart)))
    .map((counterpart) => ({ listing, counterpart }));
}

export const nextQuestionOfListing = (
  state: SameItemAnswerState,
  listing: ListingSnapshot,
): SameItemQuestion | null => openQuestionsOfListing(state, listing)[0] ?? null;

export const isListingPending = (state: SameItemAnswerState, listing: ListingSnapshot): boolean =>
  nextQuestionOfListing(state, listing) !== null;

export function answerOfQuestion(
  { answers }: Pick<SameItemAnswerState, 'answers'>,
  question: SameItemQuestion,
): SameItemAnswer | null {
  return answers.find((one) => isAnswerTo(one, question))?.answer ?? null;
}

export const answeredQuestionOf = (
  { counterpart, listing }: SameItemQuestion,
  answer: SameItemAnswer,
): ReviewAnswer => ({
  listing: {
    platformAccountId: listing.platformAccountId,
    externalItemId: listing.externalItemId,
  },
  counterpartIdentityText: counterpartIdentityTextOf(counterpart),
  answer,
});

export function withAnswer(
  plan: SameItemReviewPlan,
  answers: readonly ReviewAnswer[],
  question: SameItemQuestion,
  answer: SameItemAnswer,
): readonly ReviewAnswer[] {
  const given = answeredQuestionOf(question, answer);
  const index = answers.findIndex((one) => isAnswerTo(one, question));
  const changed = index === -1 ? [...answers, given] : answers.with(index, given);
  const counting = answerStateOf(plan, changed).answers;
  // The seller has gone back to the question: this answer holds over those given since.
  return counting.includes(given) ? counting : answerStateOf(plan, [given, ...answers]).answers;
}

/** Tells the listing apart from every counterpart, also from those that the seller isn't shown. */
export function withDifferentFromAll(
  plan: SameItemReviewPlan,
  answers: readonly ReviewAnswer[],
  listing: ListingSnapshot,
): readonly ReviewAnswer[] {
  const differentAnswers = allCounterpartsOf(plan, listing).map((counterpart) =>
    answeredQuestionOf({ listing, counterpart }, SameItemAnswer.DIFFERENT_ITEM),
  );
  return answerStateOf(plan, [...answers, ...differentAnswers]).answers;
}

/** The product itself, or the one that the listing has been told to be. */
export function productIdOfCounterpart(
  { groupsByMember }: SameItemAnswerState,
  counterpart: Counterpart,
): number | null {
  const group = groupsByMember.get(counterpartIdentityTextOf(counterpart));
  return group ? productIdOf(group) : null;
}

/** One for each group that holds a target, in the order of the targets. */
export function sameItemGroupsOf({
  groupsByMember,
  reviewPlan,
}: SameItemAnswerState): readonly SameItemGroup[] {
  const groups = new Set(
    reviewPlan.facts.targets.flatMap(
      (target) => groupsByMember.get(listingMemberTextOf(target)) ?? [],
    ),
  );
  return [...groups].map((group) => {
    const listings = group.members.flatMap(({ listing }) => listing ?? []);
    return {
      productId: productIdOf(group),
      listingIdentityTexts: listings.map(listingIdentityTextOf),
      listings,
    };
  });
}

const productIdOf = ({ members }: MemberGroup): number | null =>
  members.find(({ productId }) => productId !== null)?.productId ?? null;

/** Whether an answer could no longer change a group. */
function isClosed(
  {
    groupsByMember,
    memberTextsWithSameAnswer,
  }: Pick<SameItemAnswerState, 'groupsByMember' | 'memberTextsWithSameAnswer'>,
  listingText: string,
  counterpartText: string,
): boolean {
  const listingGroup = groupsByMember.get(listingText);
  const counterpartGroup = groupsByMember.get(counterpartText);
  return (
    !listingGroup ||
    !counterpartGroup ||
    memberTextsWithSameAnswer.has(listingText) ||
    listingGroup === counterpartGroup ||
    listingGroup.differentMemberTexts.some(
      (text) => groupsByMember.get(text) === counterpartGroup,
    ) ||
    !canBeOneItem([...listingGroup.members, ...counterpartGroup.members])
  );
}

/** One product at most, and one listing a marketplace, whatever its accounts. */
function canBeOneItem(members: readonly Member[]): boolean {
  const platformCodes = members.flatMap(({ listing }) => listing?.platformCode ?? []);
  return (
    members.length - platformCodes.length <= 1 &&
    new Set(platformCodes).size === platformCodes.length
  );
}

type GroupsByMember = SameItemAnswerState['groupsByMember'];

const undecidedGroupsByPlan = new WeakMap<SameItemReviewPlan, GroupsByMember>();

/** Each member by itself. Worked out once: three hundred listings of one title name each other 90,000 times. */
function undecidedGroupsOf(plan: SameItemReviewPlan): GroupsByMember {
  const known = undecidedGroupsByPlan.get(plan);
  if (known) return known;
  const groups = new Map<string, MemberGroup>();
  for (const member of membersOf(plan)) {
    if (groups.has(member.memberText)) continue;
    groups.set(member.memberText, { members: [member], differentMemberTexts: [] });
  }
  undecidedGroupsByPlan.set(plan, groups);
  return groups;
}

/**
 * A listing may come several times, and the first one counts: a target's own record stands before what other
 * listings' candidates say about it.
 */
function membersOf({ counterpartsByListing, facts }: SameItemReviewPlan): readonly Member[] {
  return [
    ...facts.targets.map((target) => listingMemberOf(counterpartListingOfShown(target, null))),
    ...[...counterpartsByListing.values()].flat().map((counterpart) =>
      counterpart.kind === CounterpartKind.PRODUCT
        ? {
            memberText: counterpartIdentityTextOf(counterpart),
            productId: counterpart.product.productId,
            listing: null,
          }
        : listingMemberOf(counterpart.listing),
    ),
  ];
}

const listingMemberOf = (listing: CounterpartListing) => ({
  memberText: listingMemberTextOf(listing),
  productId: null,
  listing,
});

function setGroup(groupsByMember: Map<string, MemberGroup>, group: MemberGroup): void {
  for (const { memberText } of group.members) groupsByMember.set(memberText, group);
}

const isAnswerTo = (
  { counterpartIdentityText, listing }: ReviewAnswer,
  question: SameItemQuestion,
): boolean =>
  listingIdentityTextOf(listing) === listingIdentityTextOf(question.listing) &&
  counterpartIdentityText === counterpartIdentityTextOf(question.counterpart);
