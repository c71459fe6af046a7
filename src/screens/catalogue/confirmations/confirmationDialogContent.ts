import { ContentItem } from '#executor/jobs/shared/pageSyncRecords.ts';
import {
  type DeclaredPlatform,
  PLATFORM_FALLBACK_NAME,
} from '#screens/catalogue/platforms/platformNames.ts';
import { withBidLoss } from './bidLoss.ts';
import type { Confirmation, ConfirmationSection } from './confirmation.ts';
import {
  EndingPageHandling,
  type RequestedConfirmation,
  RequestedConfirmationKind,
} from './requestedConfirmation.ts';

export type PlatformDisplayName = {
  readonly platformCode: string;
  readonly displayName: string;
  readonly isLeftToBids?: boolean;
  /** Where each variation of a product has a page of its own: by listing switch. */
  readonly variationNames?: ReadonlyMap<number, string>;
  /** Where the product has several listings there: what tells one from the others, by listing page. */
  readonly pageNames?: ReadonlyMap<number, string>;
};

/** The seller's own names in the seller's order, then whatever else the server declares. */
export function platformNamesWithDeclaredOf(
  platformNames: readonly PlatformDisplayName[],
  declaredPlatforms: readonly DeclaredPlatform[],
): readonly PlatformDisplayName[] {
  const codes = new Set(platformNames.map(({ platformCode }) => platformCode));
  return [
    ...platformNames,
    ...declaredPlatforms
      .filter(({ platformCode }) => !codes.has(platformCode))
      .map(({ platformCode, platformName }) => ({ platformCode, displayName: platformName })),
  ];
}

/** The question about the listing pages that a change would touch. */
export function confirmationDialogContentOf(
  confirmation: RequestedConfirmation,
  platformNames: readonly PlatformDisplayName[],
): Confirmation {
  switch (confirmation.kind) {
    case RequestedConfirmationKind.PAGE_ENDING: {
      const pages = inPlatformOrder(confirmation.endingPages, platformNames);
      const ended = pages.filter((page) => page.handling === EndingPageHandling.END);
      const question = {
        title: 'この変更で売れなくなる出品があります',
        description: '',
        sections: HEADINGS_BY_HANDLING.flatMap(([handling, heading]) =>
          sectionsOf(
            heading,
            endingPageLinesOf(
              pages.filter((page) => page.handling === handling),
              platformNames,
            ),
          ),
        ),
        confirmLabel: '変更する',
      };
      const areBidsLost = ended.some((page) =>
        platformNames.some((one) => one.platformCode === page.platformCode && one.isLeftToBids),
      );
      return withBidLoss(question, areBidsLost);
    }
    case RequestedConfirmationKind.CODE_CLEARING: {
      const pages = inPlatformOrder(confirmation.codeClearingPages, platformNames);
      return {
        title: 'フリマの出品の SKU・JAN も消えます',
        description: '空にして保存すると、出品中の商品の値も消えます。',
        sections: HEADINGS_BY_CODE.flatMap(([contentItem, heading]) =>
          sectionsOf(
            heading,
            pages
              .filter((page) => page.contentItem === contentItem)
              .map((page) => `${nameOf(page.platformCode, platformNames)}: ${page.clearedCode}`),
          ),
        ),
        confirmLabel: '保存する',
      };
    }
  }
}

const HEADINGS_BY_HANDLING = [
  [EndingPageHandling.END, '出品を終えます'],
  [EndingPageHandling.SOLD_OUT, '売り切れにします（ページは残ります）'],
] as const;

const HEADINGS_BY_CODE = [
  [ContentItem.SKU_CODE, 'SKU が消えます'],
  [ContentItem.JAN_CODE, 'JAN が消えます'],
] as const;

type PageOnPlatform = { readonly platformCode: string };

type PageOfSwitch = PageOnPlatform & {
  readonly listingPageId: number;
  readonly listingSwitchId: number;
};

function sectionsOf(heading: string, lines: readonly string[]): readonly ConfirmationSection[] {
  return lines.length > 0 ? [{ heading, lines }] : [];
}

/** Names the pages, so that the end of one size is not taken for the end of the product. */
function endingPageLinesOf(
  pages: readonly PageOfSwitch[],
  platformNames: readonly PlatformDisplayName[],
): readonly string[] {
  return [...Map.groupBy(pages, ({ platformCode }) => platformCode)].map(
    ([platformCode, pagesThere]) => {
      const { pageNames, variationNames } =
        platformNames.find((platform) => platform.platformCode === platformCode) ?? {};
      const names = new Set(
        pagesThere.flatMap(
          ({ listingPageId, listingSwitchId }) =>
            pageNames?.get(listingPageId) ?? variationNames?.get(listingSwitchId) ?? [],
        ),
      );
      const isEachNamed = names.size === pagesThere.length;
      const countText = pagesThere.length > 1 ? `${pagesThere.length} 件` : '';
      const detail = isEachNamed ? [...names].join('・') : countText;
      return `${nameOf(platformCode, platformNames)}${detail && `（${detail}）`}`;
    },
  );
}

function inPlatformOrder<Page extends PageOnPlatform>(
  pages: readonly Page[],
  platformNames: readonly PlatformDisplayName[],
): readonly Page[] {
  const rankOf = (page: Page) => {
    const index = platformNames.findIndex(({ platformCode }) => platformCode === page.platformCode);
    return index < 0 ? platformNames.length : index;
  };
  return pages.toSorted((one, other) => rankOf(one) - rankOf(other));
}

function nameOf(platformCode: string, platformNames: readonly PlatformDisplayName[]): string {
  return (
    platformNames.find((platform) => platform.platformCode === platformCode)?.displayName ??
    PLATFORM_FALLBACK_NAME
  );
}
