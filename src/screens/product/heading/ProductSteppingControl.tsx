import { ChevronLeftIcon, ChevronRightIcon, LoaderCircleIcon } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
import {
  ProductStepKind,
  type ProductStepping,
  type ProductSteppingOrder,
  productSteppingOf,
  productSteppingOrderExtendedBy,
} from '#screens/catalogue/product/productStepping.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useLeavingConfirmation } from '#screens/navigation/leaving/confirmedLeaving.ts';
import type { MatchingProductIdsPort } from '#screens/server/productList/productListServer.ts';
import { HeadingBandNotice } from './HeadingBandNotice.tsx';

type Direction = keyof Pick<ProductStepping, 'previousStep' | 'nextStep'>;

type SteppingPlace = { readonly order: ProductSteppingOrder; readonly productId: number };

/** What the list holds beyond the products that are known. */
type RemainingOrderReading = {
  readonly productId: number;
  readonly directionBeingRead?: Direction;
  readonly readOrder?: ProductSteppingOrder;
  readonly notice?: CustomerNotice;
};

/** Leads to the products before and after this one, in the order in which the seller saw them. */
export function ProductSteppingControl({
  openedOrder,
  currentProductId,
  matchingProductIdsPort,
  onOpenProduct,
}: {
  readonly openedOrder: ProductSteppingOrder;
  readonly currentProductId: number;
  /** Without it, the steps end with the known products. */
  readonly matchingProductIdsPort?: MatchingProductIdsPort | undefined;
  readonly onOpenProduct: (productId: number, order: ProductSteppingOrder) => void;
}) {
  const [latestReading, setReading] = useState<RemainingOrderReading | null>(null);
  const confirmLeaving = useLatestValue(useLeavingConfirmation());
  const isShown = useIsShown();
  // The control stays when the seller goes on; what was read or told belongs to the product before.
  const reading = latestReading?.productId === currentProductId ? latestReading : null;
  const knownOrder = reading?.readOrder ?? openedOrder;
  const order = matchingProductIdsPort ? knownOrder : { ...knownOrder, remainingOrderQuery: null };
  /** Ahead of what is drawn while a product opens: a second press leads on from there. */
  const place = useRef<SteppingPlace>({ order, productId: currentProductId });
  useLayoutEffect(() => {
    place.current = { order, productId: currentProductId };
  });
  const directionBeingRead = reading?.directionBeingRead ?? null;
  const stepping = productSteppingOf(order, currentProductId);
  if (stepping === null) return null;

  const readRemainingOrder = async (
    { order: partOfOrder, productId }: SteppingPlace,
    direction: Direction,
  ) => {
    const { remainingOrderQuery } = partOfOrder;
    if (!matchingProductIdsPort || !remainingOrderQuery) return;
    setReading({ productId, directionBeingRead: direction });
    const answer = await matchingProductIdsPort.readMatchingProductIds(remainingOrderQuery);
    if (!isShown.current || place.current.productId !== productId) return;
    if (answer.kind !== ServerAnswerKind.DONE) {
      setReading({ productId, notice: noticeOfFailedAnswer(answer) });
      return;
    }
    const readOrder = productSteppingOrderExtendedBy(partOfOrder, answer.doneBody);
    setReading({ productId, readOrder });
    const step = productSteppingOf(readOrder, productId)?.[direction];
    if (step?.kind === ProductStepKind.OPEN_PRODUCT) {
      await open({ order: readOrder, productId: step.productId });
    }
  };

  // Asked at the last moment: the seller may have typed while the order was being read.
  const open = async (openedPlace: SteppingPlace) => {
    if (!(await confirmLeaving.current())) return;
    place.current = openedPlace;
    onOpenProduct(openedPlace.productId, openedPlace.order);
  };

  const takeStep = async (direction: Direction) => {
    const { order, productId } = place.current;
    const step = productSteppingOf(order, productId)?.[direction];
    if (step?.kind === ProductStepKind.OPEN_PRODUCT) {
      await open({ order, productId: step.productId });
    }
    if (step?.kind === ProductStepKind.READ_REMAINING_ORDER) {
      await readRemainingOrder(place.current, direction);
    }
  };

  const buttonOf = (direction: Direction, label: string) => (
    <StepButton
      label={label}
      isBackward={direction === 'previousStep'}
      isBeingRead={directionBeingRead === direction}
      isDisabled={
        stepping[direction].kind === ProductStepKind.NO_PRODUCT || directionBeingRead !== null
      }
      onPress={() => void takeStep(direction)}
    />
  );
  return (
    <>
      <nav aria-label="前後の商品" className="flex shrink-0 items-center">
        {buttonOf('previousStep', '前の商品')}
        <span
          // The buttons stay where they are as the numbers grow.
          style={{ minWidth: `calc(${2 * `${stepping.totalCount}`.length}ch + 1.25rem)` }}
          className="px-1 text-center text-sm whitespace-nowrap text-ink-soft tabular-nums"
        >
          {stepping.position} / {stepping.totalCount}
        </span>
        {buttonOf('nextStep', '次の商品')}
      </nav>
      <HeadingBandNotice notice={reading?.notice ?? null} />
    </>
  );
}

function StepButton({
  label,
  isBackward,
  isBeingRead,
  isDisabled,
  onPress,
}: {
  readonly label: string;
  readonly isBackward: boolean;
  readonly isBeingRead: boolean;
  readonly isDisabled: boolean;
  readonly onPress: () => void;
}) {
  const ArrowIcon = isBackward ? ChevronLeftIcon : ChevronRightIcon;
  const mark = isBeingRead ? (
    <LoaderCircleIcon aria-hidden="true" className="animate-spin" />
  ) : (
    <ArrowIcon aria-hidden="true" />
  );
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      aria-busy={isBeingRead}
      disabled={isDisabled}
      onClick={onPress}
      className={buttonQuietClass}
    >
      {isBackward && mark}
      <span className="hidden @min-[40rem]:inline">{label}</span>
      {!isBackward && mark}
    </button>
  );
}
