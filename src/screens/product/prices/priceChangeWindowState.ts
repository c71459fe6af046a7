import {
  type CommittedPrice,
  type PriceEdit,
  priceEditOfCommittedPrice,
} from '#screens/catalogue/fields/committedPrice.ts';
import type { PriceRangeProblem } from '#screens/catalogue/fields/priceFieldPolicy.ts';
import { choosePagesWithMismatch } from '#screens/catalogue/product/listingQueries.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { PriceSavingAnswer } from '../fields/priceSavingAnswer.ts';
import {
  lineWithPlatformPrice,
  type PriceChangeConfirmation,
  type PriceChangeLine,
} from './priceChangeConfirmation.ts';
import { firstLineInputOf, type LineInput, readLinePrice } from './priceChangeLineInput.ts';

/** The maps are by listing switch, of which every line has its own. */
export type PriceChangeWindowState = {
  /** Of the lines into which the seller has typed. */
  readonly lineInputs: ReadonlyMap<number, LineInput>;
  readonly lineNotices: ReadonlyMap<number, CustomerNotice>;
  readonly lineRangeProblems: ReadonlyMap<number, PriceRangeProblem>;
  readonly rangeProblemsOffLines: readonly PriceRangeProblem[];
  readonly failureNotice: CustomerNotice | null;
};

export function firstWindowStateOf({ lines }: PriceChangeConfirmation): PriceChangeWindowState {
  return {
    lineInputs: new Map(),
    lineNotices: noticesOfUnreadableLines(lines, new Map()),
    lineRangeProblems: new Map(),
    rangeProblemsOffLines: [],
    failureNotice: null,
  };
}

/** With the prices that were set elsewhere since the window opened, unless the seller has typed another one. */
export function linesOnProduct(
  lines: readonly PriceChangeLine[],
  lineInputs: PriceChangeWindowState['lineInputs'],
  { listingSettings }: Pick<ProductDetail, 'listingSettings'>,
  priceRoundingUnitYen: number,
): readonly PriceChangeLine[] {
  const platformPrices = new Map(
    listingSettings.flatMap(({ listingSwitches }) =>
      listingSwitches.map((one) => [one.listingSwitchId, one.platformPrice ?? null] as const),
    ),
  );
  return lines.map((line) => {
    const platformPrice = platformPrices.get(line.listingSwitchId);
    return platformPrice === undefined ||
      platformPrice === line.platformPrice ||
      lineInputs.has(line.listingSwitchId)
      ? line
      : lineWithPlatformPrice(line, platformPrice, priceRoundingUnitYen);
  });
}

/** Of the listings that get no price until the seller has chosen between theirs and Selvio's. */
export function heldListingSwitchIdsOf({
  listingSettings,
}: Pick<ProductDetail, 'listingSettings'>): readonly number[] {
  return listingSettings.flatMap(({ listingPages, listingSwitches }) => {
    const heldVariationIds = choosePagesWithMismatch(listingPages).flatMap(
      ({ listedVariations = [] }) =>
        listedVariations.flatMap((one) => (one.isRemoved ? [] : [one.variationId])),
    );
    return listingSwitches
      .filter(({ variationId }) => heldVariationIds.includes(variationId))
      .map(({ listingSwitchId }) => listingSwitchId);
  });
}

/** Where all variations have one price, each line takes what is typed into one. */
export function windowStateAfterInput(
  state: PriceChangeWindowState,
  lines: readonly PriceChangeLine[],
  { listingSwitchIdsOfPrice }: PriceChangeLine,
  input: LineInput,
): PriceChangeWindowState {
  return lines
    .filter((one) => listingSwitchIdsOfPrice.includes(one.listingSwitchId))
    .reduce((latest, one) => windowStateAfterLineInput(latest, one.listingSwitchId, input), state);
}

/** A line that had no notice gets none while the seller types. */
function windowStateAfterLineInput(
  state: PriceChangeWindowState,
  listingSwitchId: number,
  input: LineInput,
): PriceChangeWindowState {
  const reading = readLinePrice(input);
  const lineNotices = new Map(state.lineNotices);
  if (reading.isReadable) lineNotices.delete(listingSwitchId);
  else if (lineNotices.has(listingSwitchId)) lineNotices.set(listingSwitchId, reading.notice);
  const lineRangeProblems = new Map(state.lineRangeProblems);
  lineRangeProblems.delete(listingSwitchId);
  return {
    ...state,
    lineInputs: new Map(state.lineInputs).set(listingSwitchId, input),
    lineNotices,
    lineRangeProblems,
  };
}

export function windowStateAfterUnreadableLines(
  state: PriceChangeWindowState,
  lineNotices: ReadonlyMap<number, CustomerNotice>,
): PriceChangeWindowState {
  return { ...state, lineNotices, failureNotice: null };
}

export function windowStateAfterSavingAnswer(
  state: PriceChangeWindowState,
  lines: readonly PriceChangeLine[],
  { notice, rangeProblems }: Pick<PriceSavingAnswer, 'notice' | 'rangeProblems'>,
): PriceChangeWindowState {
  const hasLine = ({ listingSwitchId }: PriceRangeProblem) =>
    lines.some((line) => line.listingSwitchId === listingSwitchId);
  return {
    ...state,
    lineRangeProblems: new Map(
      rangeProblems.filter(hasLine).map((problem) => [problem.listingSwitchId, problem]),
    ),
    rangeProblemsOffLines: rangeProblems.filter((problem) => !hasLine(problem)),
    failureNotice: rangeProblems.length > 0 ? null : notice,
  };
}

/**
 * The entered price together with the price of every line, whether it changes or not. Where all variations have
 * one price, what was typed is also that of those without a line.
 */
export function priceEditOfConfirmation(
  committedPrice: CommittedPrice,
  { isWindowNeeded, lines }: PriceChangeConfirmation,
  lineInputs: ReadonlyMap<number, LineInput>,
):
  | { readonly isReadable: true; readonly priceEdit: PriceEdit }
  | { readonly isReadable: false; readonly lineNotices: ReadonlyMap<number, CustomerNotice> } {
  const priceEdit = priceEditOfCommittedPrice(committedPrice);
  if (!isWindowNeeded) return { isReadable: true, priceEdit };
  const lineNotices = noticesOfUnreadableLines(lines, lineInputs);
  if (lineNotices.size > 0) return { isReadable: false, lineNotices };
  const prices = new Map(
    lines.flatMap((line) => {
      const reading = readLinePrice(inputOfLine(line, lineInputs));
      if (!reading.isReadable) return [];
      const { listingSwitchId, listingSwitchIdsOfPrice } = line;
      const ids = lineInputs.has(listingSwitchId) ? listingSwitchIdsOfPrice : [listingSwitchId];
      return ids.map((id) => [id, reading.price] as const);
    }),
  );
  const platformPrices = [...prices].map(([listingSwitchId, price]) => ({
    listingSwitchId,
    price,
  }));
  return { isReadable: true, priceEdit: { ...priceEdit, platformPrices } };
}

function noticesOfUnreadableLines(
  lines: readonly PriceChangeLine[],
  lineInputs: ReadonlyMap<number, LineInput>,
): ReadonlyMap<number, CustomerNotice> {
  return new Map(
    lines.flatMap((line) => {
      const reading = readLinePrice(inputOfLine(line, lineInputs));
      return reading.isReadable ? [] : [[line.listingSwitchId, reading.notice] as const];
    }),
  );
}

function inputOfLine(line: PriceChangeLine, lineInputs: ReadonlyMap<number, LineInput>): LineInput {
  return lineInputs.get(line.listingSwitchId) ?? firstLineInputOf(line);
}
