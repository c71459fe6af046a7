import { isAskedBesideListing } from '../listings/heldBesideListing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import type { SellerState } from '../sellerState.ts';
import { type Notification, newStandingNotification } from './notify.ts';

/** One for each account, since an import answers for all of them at once. */
export function heldBesideListingsOf(seller: SellerState): readonly Notification[] {
  const held = seller.products.flatMap(({ listingSettings, productId }) =>
    listingSettings.flatMap((setting) =>
      setting.tasks
        .filter((task) => isAskedBesideListing(seller, setting, task))
        .map((task) => ({ productId, setting, task })),
    ),
  );
  const heldByAccount = Map.groupBy(held, ({ setting }) => setting.platformAccountId);
  return [...heldByAccount].flatMap(([platformAccountId, [first, ...others]]) => {
    if (!first) return [];
    const { platformCode } = first.setting;
    const { name } = PLATFORMS[platformCode];
    const { listingTaskId, scheduledAt } = first.task;
    const common = { kind: 'LISTING_UNCERTAIN', platformCode, platformAccountId } as const;
    if (others.length === 0) {
      return newStandingNotification(listingTaskId, {
        ...common,
        title: `${name}に同じ商品かもしれない出品があるため、出品を待っています`,
        createdAt: scheduledAt,
        productId: first.productId,
        answerSubject: { subjectKind: 'LISTING_TASK', subjectId: listingTaskId },
      });
    }
    const times = [first, ...others].map(({ task }) => task.scheduledAt).sort();
    return newStandingNotification(idOf(platformAccountId), {
      ...common,
      title: `${name}に同じ商品かもしれない出品があるため、${times.length} 件の出品を待っています`,
      bodyTexts: [
        '「取り込み」で、同じ商品なら紐付け、別の商品なら新しい商品として取り込んでください。残りはそのまま出品します。',
      ],
      createdAt: times.at(-1) ?? scheduledAt,
    });
  });
}

/** The same as long as anything is held there: the PC tells of new ones. */
const idOf = (platformAccountId: number) => -1_000_000_000 - platformAccountId;

export function isOfHeldBesideListings({
  kind,
  productId,
}: Pick<Notification, 'kind' | 'productId'>): boolean {
  return kind === 'LISTING_UNCERTAIN' && productId === null;
}
