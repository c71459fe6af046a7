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
import { crossListingSourceWaitTextOf } from '#screens/catalogue/product/productScreenWords.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';

type ListingTaskInputs = {
  readonly listingSetting: Pick<ListingSetting, 'listingSwitches'>;
  readonly platformName: string;
};

/** What a listing that isn't on sale yet waits for, or why it failed. */
export function ListingTaskLine({ listingSetting, platformName }: ListingTaskInputs) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const listingTask = findListingTaskOf(listingSetting);
  if (!listingTask) return null;
  const sourceWait = crossListingSourceWaitOfListingSetting(listingSetting);
  const crossListing = crossListingDisplayOfListingSetting(listingSetting);
  return (
    <div className="flex flex-col gap-1 empty:hidden">
      {listingTask.state === ListingTaskState.UNCERTAIN && (
        <p className="text-xs text-ink-faint">
          出品の応答が届かず、出品できたかが分かっていません。Selvio
          がフリマの出品一覧で確かめます。
        </p>
      )}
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
