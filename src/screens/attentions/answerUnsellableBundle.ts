import {
  outcomeOfFailedAnswer,
  type ScreenOutcome,
} from '#screens/catalogue/notifications/screenOutcome.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type FailedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { AnswerUnsellableBundleAction } from './notificationDescription.ts';
import type { UnsellableBundleAnswerPorts } from './notificationScreenPorts.ts';
import {
  AcceptanceWithdrawalKind,
  acceptanceWithdrawalOf,
  type BundleComponents,
  shortComponentProductIdsOf,
  trashedComponentProductIdsOf,
  UNSELLABLE_BUNDLE_ANSWER_TEXTS,
  UnsellableBundleOperation,
} from './unsellableBundle.ts';

export type UnsellableBundleAnswered =
  | { readonly outcome: ScreenOutcome }
  /** A component that lacks stock, which the seller adjusts on its own screen. */
  | { readonly productIdToOpen: number };

/** For a bundle that was accepted and can't be sold any more. */
export async function answerUnsellableBundle(
  ports: UnsellableBundleAnswerPorts,
  { platformAccountId, productId }: AnswerUnsellableBundleAction,
  operation: UnsellableBundleOperation,
): Promise<UnsellableBundleAnswered> {
  const answer = await readProduct(ports, productId);
  if (answer.kind !== ServerAnswerKind.DONE) return { outcome: outcomeOfFailedAnswer(answer) };
  const bundle = answer.doneBody;
  const components = bundle.bundlePage?.components ?? [];
  switch (operation) {
    case UnsellableBundleOperation.WITHDRAW:
      return { outcome: await withdrawAcceptance(ports, bundle, platformAccountId) };
    case UnsellableBundleOperation.ADJUST_STOCK:
      return await findShortComponent(ports, components);
    case UnsellableBundleOperation.RESTORE_FROM_TRASH:
      return { outcome: await restoreComponents(ports, components) };
  }
}

async function withdrawAcceptance(
  { productOperationPort }: UnsellableBundleAnswerPorts,
  bundle: ProductDetail,
  platformAccountId: number,
): Promise<ScreenOutcome> {
  const withdrawal = acceptanceWithdrawalOf(bundle, platformAccountId);
  if (withdrawal.kind !== AcceptanceWithdrawalKind.TURN_OFF) {
    return doneOutcomeOf(NOTHING_TO_WITHDRAW_TEXTS[withdrawal.kind]);
  }
  const answer = await productOperationPort.turnOffListingSwitch(withdrawal.listingSwitchId, null);
  return answer.kind === ServerAnswerKind.DONE
    ? doneOutcomeOf(UNSELLABLE_BUNDLE_ANSWER_TEXTS.withdrawn)
    : outcomeOfFailedAnswer(answer);
}

async function findShortComponent(
  ports: UnsellableBundleAnswerPorts,
  components: BundleComponents,
): Promise<UnsellableBundleAnswered> {
  const { firstFailure, products } = await readComponentProducts(ports, components);
  const [productIdToOpen] = shortComponentProductIdsOf(components, products);
  if (productIdToOpen !== undefined) return { productIdToOpen };
  return {
    outcome: firstFailure
      ? outcomeOfFailedAnswer(firstFailure)
      : doneOutcomeOf(UNSELLABLE_BUNDLE_ANSWER_TEXTS.noShortComponent),
  };
}

async function restoreComponents(
  ports: UnsellableBundleAnswerPorts,
  components: BundleComponents,
): Promise<ScreenOutcome> {
  const { firstFailure, products } = await readComponentProducts(ports, components);
  const trashedProductIds = trashedComponentProductIdsOf(components, products);
  for (const productId of trashedProductIds) {
    const answer = await ports.productOperationPort.restoreProduct(productId);
    // Products before the failed one stay restored.
    if (answer.kind !== ServerAnswerKind.DONE) {
      return { ...outcomeOfFailedAnswer(answer), shouldReread: true };
    }
  }
  // A component that could not be read may still lie in the trash.
  if (firstFailure) return { ...outcomeOfFailedAnswer(firstFailure), shouldReread: true };
  return doneOutcomeOf(
    trashedProductIds.length > 0
      ? UNSELLABLE_BUNDLE_ANSWER_TEXTS.restored
      : UNSELLABLE_BUNDLE_ANSWER_TEXTS.noTrashedComponent,
  );
}

async function readComponentProducts(
  ports: UnsellableBundleAnswerPorts,
  components: BundleComponents,
): Promise<{
  readonly products: readonly ProductDetail[];
  readonly firstFailure: FailedServerAnswer | undefined;
}> {
  const productIds = new Set(components.map(({ productId }) => productId));
  const answers = await Promise.all([...productIds].map((id) => readProduct(ports, id)));
  return {
    products: answers.flatMap((answer) =>
      answer.kind === ServerAnswerKind.DONE ? answer.doneBody : [],
    ),
    firstFailure: answers.find((answer) => answer.kind !== ServerAnswerKind.DONE),
  };
}

function readProduct(
  { productReadingPort }: UnsellableBundleAnswerPorts,
  productId: number,
): Promise<ServerAnswer<ProductDetail>> {
  return productReadingPort.readProduct(productId, ScreenOperation.OPEN_PRODUCT_SCREEN);
}

function doneOutcomeOf(text: string): ScreenOutcome {
  return { isDone: true, text, shouldReread: true };
}

const NOTHING_TO_WITHDRAW_TEXTS = {
  [AcceptanceWithdrawalKind.ALREADY_WITHDRAWN]: UNSELLABLE_BUNDLE_ANSWER_TEXTS.alreadyWithdrawn,
  [AcceptanceWithdrawalKind.LISTING_ENDED]: UNSELLABLE_BUNDLE_ANSWER_TEXTS.listingEnded,
  [AcceptanceWithdrawalKind.SWITCH_ABSENT]: UNSELLABLE_BUNDLE_ANSWER_TEXTS.switchAbsent,
};
