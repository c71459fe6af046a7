import { ChevronLeftIcon, ChevronRightIcon, LoaderCircleIcon } from 'lucide-react';
import { useState } from 'react';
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
  const [order, setOrder] = useState(openedOrder);
  const [directionBeingRead, setDirectionBeingRead] = useState<Direction | null>(null);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const confirmLeaving = useLatestValue(useLeavingConfirmation());
  const isShown = useIsShown();

  const stepping = productSteppingOf(
    matchingProductIdsPort ? order : { ...order, remainingOrderQuery: null },
    currentProductId,
  );
  if (stepping === null) return null;

  const readRemainingOrder = async (direction: Direction) => {
    const { remainingOrderQuery } = order;
    if (!matchingProductIdsPort || !remainingOrderQuery) return;
    setDirectionBeingRead(direction);
    const answer = await matchingProductIdsPort.readMatchingProductIds(remainingOrderQuery);
    if (!isShown.current) return;
    setDirectionBeingRead(null);
    if (answer.kind !== ServerAnswerKind.DONE) {
      setNotice(noticeOfFailedAnswer(answer));
      return;
    }
    const extendedOrder = productSteppingOrderExtendedBy(order, answer.doneBody);
    setOrder(extendedOrder);
    const step = productSteppingOf(extendedOrder, currentProductId)?.[direction];
    if (step?.kind === ProductStepKind.OPEN_PRODUCT) await open(step.productId, extendedOrder);
  };

  // Asked at the last moment: the seller may have typed while the order was being read.
  const open = async (productId: number, steppingOrder: ProductSteppingOrder) => {
    if (await confirmLeaving.current()) onOpenProduct(productId, steppingOrder);
  };

  const takeStep = async (direction: Direction) => {
    setNotice(null);
    const step = stepping[direction];
    if (step.kind === ProductStepKind.OPEN_PRODUCT) await open(step.productId, order);
    if (step.kind === ProductStepKind.READ_REMAINING_ORDER) await readRemainingOrder(direction);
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
      <HeadingBandNotice notice={notice} />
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
