import {
  ProductScreenFocusKind,
  productScreenPathOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { PLATFORM_PRICE_SETTINGS_PATH_IN_FRAME } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import { SellerDefaultsLead, SettingsOpeningLink } from '../fields/SettingsOpeningLink.tsx';
import {
  PLATFORM_PRICE_SETTING_DESTINATION_TEXT,
  PLATFORM_PRICE_SETTING_EXPLANATION,
  PLATFORM_PRICE_SETTING_LINK_LABEL,
} from './platformLinePrice.ts';

/** Stands in the place of a marketplace's own prices until the seller has switched them on. */
export function PlatformPriceSettingLink({
  productId,
  platformCode,
}: {
  readonly productId: number;
  readonly platformCode: string;
}) {
  return (
    <div className="flex flex-col gap-1">
      <SellerDefaultsLead text={PLATFORM_PRICE_SETTING_EXPLANATION} />
      <SettingsOpeningLink
        way={{
          destinationPath: PLATFORM_PRICE_SETTINGS_PATH_IN_FRAME,
          returnPath: productScreenPathOf(productId, {
            kind: ProductScreenFocusKind.PRICE_SECTION,
            platformCode,
          }),
        }}
        label={PLATFORM_PRICE_SETTING_LINK_LABEL}
        destinationText={PLATFORM_PRICE_SETTING_DESTINATION_TEXT}
        wideExplanationText={PLATFORM_PRICE_SETTING_EXPLANATION}
      />
    </div>
  );
}
