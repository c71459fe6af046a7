import type { PublicPageOpener } from '#screens/navigation/publicPageOpening.ts';
import { PHOTO_NOT_READY_NOTICE } from '../ports/marketResearchReadings.ts';
import { MarketResearchLink } from './MarketResearchLink.tsx';
import type { MarketResearchInputs } from './useMarketResearch.ts';

export const PHOTO_BEING_READ_REASON = '写真を読み込み中です。';

/** For a product that is still being lined up, and has neither a name nor a condition. */
export function PhotoUploadMarketResearchLink({
  marketResearchPort,
  firstPhotoFile,
  publicPageOpener,
}: Pick<MarketResearchInputs, 'marketResearchPort'> & {
  /** Missing until it is in memory. */
  readonly firstPhotoFile: Blob | undefined;
  readonly publicPageOpener: PublicPageOpener;
}) {
  return (
    <MarketResearchLink
      marketResearchPort={marketResearchPort}
      readPhotoToResearch={async () =>
        firstPhotoFile
          ? { isRead: true, photo: firstPhotoFile }
          : { isRead: false, failureNotice: PHOTO_NOT_READY_NOTICE }
      }
      productCondition={null}
      productName=""
      onOpenPage={publicPageOpener.openPublicPage}
      blockedReason={firstPhotoFile ? null : PHOTO_BEING_READ_REASON}
    />
  );
}
