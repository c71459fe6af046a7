import { useCallback, useId, useState } from 'react';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ImportStartForm, type ImportStarting } from '#screens/listingLinks/ImportStartForm.tsx';
import { noticesBeforeBundling } from '#screens/listingLinks/importNotices.ts';
import { NoticeTexts } from '#screens/listingLinks/NoticeTexts.tsx';
import { ChoiceRadio } from '#screens/listingLinks/RestockQuestion.tsx';
import { useListingVariationsReading } from '#screens/listingLinks/useListingVariationsReading.ts';
import { useScreenReading } from '#screens/listingLinks/useScreenReading.ts';
import {
  bundledTitlesRequestOf,
  type LinkedGroupTitlesRequest,
} from '#screens/server/imports/importItems.ts';
import type { BundleStartPorts } from '#screens/server/imports/importStartPorts.ts';
import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import {
  type BundleGroup,
  bundledListingLabelOf,
  variationListingsOf,
} from '../linking/bundlePlan.ts';
import { withToggled } from '../withToggled.ts';
import { type BundleAnswers, bundleOrderQuestionsOf } from './bundleOrder.ts';

const NO_ANSWERS: BundleAnswers = {
  excludedListingIds: new Set(),
  chosenSourceListingId: null,
  chosenVariationIds: new Map(),
};

/** Asks which listings become one product, and whose content it gets. */
export function BundleOrderBody({
  listings,
  platforms,
  traits,
  starting,
}: Pick<BundleGroup, 'platforms' | 'traits'> & {
  readonly listings: readonly ListingSnapshot[];
  readonly starting: ImportStarting & { readonly ports: BundleStartPorts };
}) {
  const sourceGroupName = useId();
  const [answers, setAnswers] = useState(NO_ANSWERS);
  const { excludedListingIds } = answers;
  const included = listings.filter(
    ({ listingSnapshotId }) => !excludedListingIds.has(listingSnapshotId),
  );
  const [variationListing] = variationListingsOf({ listings: included, traits });
  const variationSourceVariations = useListingVariationsReading(
    starting.ports.listingVariationsPort,
    variationListing ?? null,
  );
  const { assignmentQuestions, chosenVariationIds, previewText, result, sourceListingId } =
    bundleOrderQuestionsOf(
      { listings: included, platforms, traits, variationSourceVariations },
      answers,
    );
  const titlesRequest =
    result.item && bundledTitlesRequestOf(result.item, variationSourceVariations ?? null);
  return (
    <ImportStartForm starting={starting} result={result} confirmLabel="まとめて取り込む">
      <NoticeTexts notices={noticesBeforeBundling()} />
      <fieldset className={groupClass}>
        <legend className={legendClass}>組に入れる出品</legend>
        {listings.map((listing) => (
          <IncludedListing
            key={listing.listingSnapshotId}
            label={bundledListingLabelOf(listing, platforms)}
            isIncluded={included.includes(listing)}
            onToggle={() =>
              setAnswers({
                ...answers,
                excludedListingIds: withToggled(excludedListingIds, listing.listingSnapshotId),
              })
            }
          />
        ))}
      </fieldset>
      <fieldset className={groupClass}>
        <legend className={legendClass}>この出品の内容で商品を作る</legend>
        {included.map((listing) => (
          <ChoiceRadio
            key={listing.listingSnapshotId}
            groupName={sourceGroupName}
            label={bundledListingLabelOf(listing, platforms)}
            isChecked={listing.listingSnapshotId === sourceListingId}
            onChoose={() =>
              setAnswers({ ...answers, chosenSourceListingId: listing.listingSnapshotId })
            }
          />
        ))}
      </fieldset>
      {variationSourceVariations === undefined && (
        <p role="status" className="text-sm text-ink-faint">
          出品の種類を読み込み中…
        </p>
      )}
      {assignmentQuestions.map(({ label, listingSnapshotId, options }) => (
        <SelectField
          key={listingSnapshotId}
          label={`${label} に当てる種類`}
          placeholder="選んでください"
          value={chosenVariationIds.get(listingSnapshotId) ?? ''}
          options={options.map((option) => ({
            value: option.externalVariationId,
            label: option.label,
          }))}
          onChange={(value) =>
            setAnswers({
              ...answers,
              chosenVariationIds: new Map(answers.chosenVariationIds).set(
                listingSnapshotId,
                value === '' ? null : value,
              ),
            })
          }
        />
      ))}
      {previewText !== null && <p className="text-sm leading-6 wrap-anywhere">{previewText}</p>}
      {titlesRequest && (
        <BundledTitles
          requestText={JSON.stringify(titlesRequest)}
          listings={included}
          platforms={platforms}
          serverPort={starting.ports.serverPort}
        />
      )}
    </ImportStartForm>
  );
}

const groupClass = 'flex min-w-0 flex-col gap-1 wrap-anywhere';
const legendClass = 'mb-1 text-sm font-medium';

function IncludedListing({
  label,
  isIncluded,
  onToggle,
}: {
  readonly label: string;
  readonly isIncluded: boolean;
  readonly onToggle: () => void;
}) {
  const id = useId();
  return (
    <div className="flex items-start gap-2 py-0.5 text-sm pointer-coarse:min-h-11 pointer-coarse:items-center">
      <Checkbox
        id={id}
        checked={isIncluded}
        onCheckedChange={onToggle}
        className="mt-0.5 pointer-coarse:mt-0"
      />
      <label htmlFor={id}>{label}</label>
    </div>
  );
}

/** What the listings will be called on their marketplaces. */
function BundledTitles({
  requestText,
  listings,
  platforms,
  serverPort,
}: Pick<BundleGroup, 'platforms'> & {
  /** A text, so that the same request isn't sent twice. */
  readonly requestText: string;
  readonly listings: readonly ListingSnapshot[];
  readonly serverPort: BundleStartPorts['serverPort'];
}) {
  const read = useCallback(() => {
    const request: LinkedGroupTitlesRequest = JSON.parse(requestText);
    return serverPort.previewBundledTitles(request);
  }, [serverPort, requestText]);
  const { notice, record: titles } = useScreenReading(read);
  if (notice) return <ScreenNoticeLine notice={notice} />;
  if (!titles) return null;
  return (
    <section className="flex flex-col gap-1 text-sm wrap-anywhere">
      <h3 className="font-medium">まとめた後のタイトル</h3>
      <ul className="flex flex-col gap-1 leading-6">
        {titles.map(({ externalItemId, isTitleShortened, platformAccountId, title }) => {
          const listing = listings.find(
            (one) =>
              one.platformAccountId === platformAccountId && one.externalItemId === externalItemId,
          );
          return (
            <li key={`${platformAccountId}:${externalItemId}`}>
              {platformNameOf(listing?.platformCode ?? '', platforms)}: {title}
              {isTitleShortened && '（文字数の上限に合わせて短くしました）'}
            </li>
          );
        })}
      </ul>
    </section>
  );
}
