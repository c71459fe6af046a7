import { platformFailureLinesAfterFirstOf } from '#screens/catalogue/guides/platformFailureGuide.ts';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import {
  crossListingDisplayOfListingSetting,
  crossListingSourceWaitOfListingSetting,
  crossListingTextOf,
  findListingTaskOf,
  listingTaskFailureNoticeOf,
} from '#screens/catalogue/product/listingQueries.ts';
import { ListingTaskState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import {
  crossListingSourceWaitTextOf,
  LISTING_TASK_STATE_BADGES,
} from '#screens/catalogue/product/productScreenWords.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';

type ListingTaskInputs = {
  readonly listingSetting: Pick<ListingSetting, 'listingSwitches'>;
  readonly platformName: string;
};

/** A listing that is planned, on its way, or failed. */
export function ListingTaskLine({ listingSetting, platformName }: ListingTaskInputs) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const listingTask = findListingTaskOf(listingSetting);
  if (!listingTask) return null;
  const badge = LISTING_TASK_STATE_BADGES[listingTask.state];
  const sourceWait = crossListingSourceWaitOfListingSetting(listingSetting);
  const crossListing = crossListingDisplayOfListingSetting(listingSetting);
  return (
    <div className="flex flex-col gap-1">
      <div className="flex flex-wrap items-center gap-2 text-sm">
        出品の予定
        <StatusBadge {...badge} />
        {listingTask.state === ListingTaskState.UNCERTAIN && (
          <InfoHint label={badge.label}>
            出品の応答が届かず、出品できたかが分かっていません。Selvio
            がフリマの出品一覧で確かめます。
          </InfoHint>
        )}
      </div>
      {sourceWait && (
        <p className="text-xs text-ink-faint">
          {crossListingSourceWaitTextOf(sourceWait, declaredPlatforms)}
        </p>
      )}
      {crossListing && (
        <p className="text-xs text-ink-faint">
          {crossListingTextOf(
            crossListing,
            platformNameOf(crossListing.sourcePlatformCode, declaredPlatforms),
          )}
        </p>
      )}
      <ListingTaskFailureNotice listingSetting={listingSetting} platformName={platformName} />
    </div>
  );
}

/** Why the last try failed; a task that waits again may have one too. */
export function ListingTaskFailureNotice({
  listingSetting,
  platformName,
  isPlatformResponse = false,
}: ListingTaskInputs & { readonly isPlatformResponse?: boolean }) {
  const listingTask = findListingTaskOf(listingSetting);
  const notice =
    listingTask &&
    listingTaskFailureNoticeOf(listingTask, (errorNumber) =>
      platformFailureLinesAfterFirstOf(errorNumber, platformName),
    );
  return (
    notice && (
      <ScreenNoticeLine
        notice={notice}
        tone={listingTask.state === ListingTaskState.FAILED ? 'danger' : 'warning'}
        isPlatformResponse={isPlatformResponse}
      />
    )
  );
}
