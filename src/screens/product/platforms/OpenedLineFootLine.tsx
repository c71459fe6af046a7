import type { ReactNode } from 'react';
import { ContentsFold } from '#screens/kit/layouts/ContentsFold.tsx';
import {
  type ListingSettingEditInputs,
  ListingSettingEditPanel,
} from './ListingSettingEditPanel.tsx';
import {
  OPENED_LINE_DETAILED_SETTINGS_LABEL,
  openedLineDetailedSettingNamesOf,
} from './openedLine.ts';

/** Ends an opened line. Hidden where nothing that it is given shows anything. */
export function OpenedLineFootLine({
  detailedSettingsFold,
  listingOperations,
}: {
  readonly detailedSettingsFold: ReactNode;
  readonly listingOperations: ReactNode;
}) {
  return (
    <div className="flex flex-wrap items-start gap-x-6 gap-y-2 has-[>:empty:first-child+:empty]:hidden">
      <div className="min-w-0 flex-1 basis-72">{detailedSettingsFold}</div>
      <div className="ml-auto flex max-w-full flex-col items-end gap-2">{listingOperations}</div>
    </div>
  );
}

/** What the seller sets for one marketplace only. */
export function OpenedLineDetailedSettingsFold(inputs: ListingSettingEditInputs) {
  const { ports, product, listingSetting } = inputs;
  return (
    <ContentsFold
      label={OPENED_LINE_DETAILED_SETTINGS_LABEL}
      contentNames={openedLineDetailedSettingNamesOf({
        platformCode: listingSetting.platformCode,
        product,
        listingSetting,
        hasProductDetailPort: ports.productDetailServerPort !== undefined,
      })}
    >
      <ListingSettingEditPanel {...inputs} />
    </ContentsFold>
  );
}
