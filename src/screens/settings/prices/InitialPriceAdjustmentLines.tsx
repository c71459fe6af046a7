import { useState } from 'react';
import {
  SummaryListFrame,
  SummaryOpeningKind,
  SummaryPlacement,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import type { ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import {
  type InitialPriceAdjustmentPort,
  InitialPriceAdjustmentWindow,
} from './InitialPriceAdjustmentWindow.tsx';
import {
  type InitialPriceApplicationPort,
  type InitialPriceApplicationProductsPort,
  InitialPriceApplicationWindow,
} from './InitialPriceApplicationWindow.tsx';
import type { SavedInitialPriceAdjustment } from './initialPriceApplication.ts';
import { describePriceSection, type InitialPriceLine } from './priceSection.ts';

export type InitialPricePorts = {
  readonly serverPort: InitialPriceAdjustmentPort & InitialPriceApplicationProductsPort;
  /** Without it a changed initial price is for new products alone. */
  readonly initialPriceApplicationPort?: InitialPriceApplicationPort;
};

type InitialPriceAdjustmentLinesInputs = {
  readonly ports: InitialPricePorts;
  readonly settings: SellerSettings;
  /** Gives the settings once they have been read again. */
  readonly onChanged: () => Promise<ReadRecord<SellerSettings>>;
};

/** How the first price on each marketplace differs from the base price. */
export function InitialPriceAdjustmentLines({
  ports: { serverPort, initialPriceApplicationPort },
  settings,
  onChanged,
}: InitialPriceAdjustmentLinesInputs) {
  const [openedLine, setOpenedLine] = useState<InitialPriceLine | null>(null);
  const [saved, setSaved] = useState<SavedInitialPriceAdjustment | null>(null);
  const { initialPriceLines } = describePriceSection(settings);
  const openedPlatform = settings.selectedPlatforms.find(
    (platform) => platform.platformCode === openedLine?.platformCode,
  );
  if (initialPriceLines.length === 0) return null;
  return (
    <div className="flex flex-col gap-2">
      <p className="text-sm font-medium">フリマごとの初期値（基準価格からの増減）</p>
      <SummaryLineList listLabel="フリマごとの初期値" frame={SummaryListFrame.PANEL}>
        {initialPriceLines.map((line) => (
          <SummaryLine
            key={line.platformCode}
            leading={<PlatformLogo platform={line} isDecorative />}
            label={line.platformName}
            summary={line.adjustmentText}
            summaryPlacement={SummaryPlacement.BELOW_LABEL_ON_NARROW}
            opening={{ kind: SummaryOpeningKind.PRESS, onPress: () => setOpenedLine(line) }}
          />
        ))}
      </SummaryLineList>
      <p className="text-xs text-ink-faint">新しく作る商品のフリマ別価格に、最初に入る増減です。</p>
      {openedLine && openedPlatform && (
        <InitialPriceAdjustmentWindow
          serverPort={serverPort}
          line={openedLine}
          currentAdjustment={openedPlatform.sellerPlatformPreference.initialPriceAdjustment}
          priceRoundingUnitYen={settings.sellerCommonSettings.priceRoundingUnitYen}
          onSaved={(savedAdjustment) => {
            setOpenedLine(null);
            if (initialPriceApplicationPort) setSaved(savedAdjustment);
            onChanged();
          }}
          reread={onChanged}
          onClose={() => setOpenedLine(null)}
        />
      )}
      {saved && initialPriceApplicationPort && (
        <InitialPriceApplicationWindow
          serverPort={serverPort}
          applicationPort={initialPriceApplicationPort}
          saved={saved}
          onClose={() => {
            setSaved(null);
            onChanged();
          }}
        />
      )}
    </div>
  );
}
