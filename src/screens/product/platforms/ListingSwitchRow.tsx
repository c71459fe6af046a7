import { LISTING_STATE_BADGES } from '#screens/catalogue/product/listingStandings.ts';
import type { ListingSetting, ProductVariation } from '#screens/catalogue/product/productDetail.ts';
import {
  buttonQuietClass,
  buttonQuietDangerClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { onlyFirstPress } from '#screens/kit/basics/pressRules.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { listingSwitchOffersForBundleProduct } from './bundleProductRules.ts';
import {
  type ListingSwitchOffer,
  ListingSwitchTurnOffWording,
  listingSwitchOffersOf,
  listingSwitchTurnOffLabelOf,
  listingSwitchTurnOffWordingOf,
  type StoppedVariation,
  stoppedVariationOf,
} from './listingSwitchOffers.ts';
import { isListingSwitchLineShownOf } from './openedLine.ts';
import type { useListingSwitchActions } from './useListingSwitchActions.ts';

type ListingSwitchRowInputs = {
  readonly offer: ListingSwitchOffer;
  readonly listingSetting: Pick<ListingSetting, 'listingSwitches' | 'listingPages'>;
  readonly variations: readonly Pick<ProductVariation, 'variationId' | 'name'>[];
  /** Also while another row of the marketplace does something. */
  readonly isSending: boolean;
  readonly onTurnOn: (listingSwitchId: number) => void;
  readonly onTurnOff: (listingSwitchId: number, stoppedVariation: StoppedVariation | null) => void;
};

/** The variations of a product on one marketplace. */
export function ListingSwitchRows({
  ports: { productDetailServerPort },
  product: { variations, bundlePage },
  listingSetting,
  switchActions: { isSending, turnOnListing, turnOffListing },
}: Pick<ProductSectionProps<'productDetailServerPort'>, 'ports' | 'product'> & {
  readonly listingSetting: ListingSetting;
  readonly switchActions: ReturnType<typeof useListingSwitchActions>;
}) {
  const offers = listingSwitchOffersOf(listingSetting, {
    variations,
    canWithdraw: productDetailServerPort !== undefined,
  });
  return listingSwitchOffersForBundleProduct(offers, bundlePage).map((offer) => (
    <ListingSwitchRow
      key={offer.listingSwitchId}
      offer={offer}
      listingSetting={listingSetting}
      variations={variations}
      isSending={isSending}
      onTurnOn={turnOnListing}
      onTurnOff={turnOffListing}
    />
  ));
}

/** One variation on one marketplace. */
export function ListingSwitchRow({
  offer,
  listingSetting,
  variations,
  isSending,
  onTurnOn,
  onTurnOff,
}: ListingSwitchRowInputs) {
  const { listingSwitchId, variationName, canTurnOn, canTurnOff } = offer;
  const listingSwitch = listingSetting.listingSwitches.find(
    (one) => one.listingSwitchId === listingSwitchId,
  );
  if (!listingSwitch || !isListingSwitchLineShownOf(offer)) return null;
  const { switchListingState } = listingSwitch;
  const wording = listingSwitchTurnOffWordingOf(listingSetting, listingSwitch, variations);
  const turnOffLabel = listingSwitchTurnOffLabelOf(wording, variationName);
  return (
    <div
      data-listing-switch={listingSwitchId}
      className="flex flex-wrap items-center justify-end gap-x-2 gap-y-1 text-sm"
    >
      {variationName !== null && <span className="font-medium">{variationName}</span>}
      {switchListingState?.isAwaitingStock && (
        <StatusBadge {...LISTING_STATE_BADGES.AWAITING_STOCK} />
      )}
      {switchListingState?.isNeverListed && (
        <StatusBadge {...LISTING_STATE_BADGES.LISTING_CANDIDATE} />
      )}
      {canTurnOn && (
        <button
          type="button"
          disabled={isSending}
          onClick={onlyFirstPress(() => onTurnOn(listingSwitchId))}
          className={cn(buttonSecondaryClass, buttonSizeClass.small)}
        >
          {isSending ? '送信中…' : '出品する'}
        </button>
      )}
      {canTurnOff && (
        <button
          type="button"
          disabled={isSending}
          aria-label={turnOffLabel.fullText}
          title={
            turnOffLabel.fullText === turnOffLabel.shownText ? undefined : turnOffLabel.fullText
          }
          onClick={onlyFirstPress(() =>
            onTurnOff(
              listingSwitchId,
              stoppedVariationOf(listingSetting, listingSwitch, variations),
            ),
          )}
          className={
            wording === ListingSwitchTurnOffWording.WITHDRAW
              ? buttonQuietDangerClass
              : buttonQuietClass
          }
        >
          {turnOffLabel.shownText}
        </button>
      )}
    </div>
  );
}
