import {
  SummaryListFrame,
  SummaryOpeningKind,
  SummaryPlacement,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { useHistoryStackingInListWithPage } from '#screens/kit/layouts/ListWithPage.tsx';
import { PlatformMark, PlatformMarkSize } from '#screens/kit/platforms/PlatformMark.tsx';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import type { PlatformCard } from '#screens/session/platformLogin/platformCards.ts';
import { platformSettingsPagePathOf } from '../pages/settingsPages.ts';
import { SettingsSurface } from '../SettingsSurface.tsx';
import {
  addablePlatformsOf,
  platformLineGroupsOf,
  platformLineMarkLookOf,
  platformLineSummaryOf,
} from './platformLines.ts';
import { UnselectedPlatformLine } from './UnselectedPlatformLine.tsx';
import type { PlatformAdditionPort } from './usePlatformAddition.ts';

type PlatformListInputs = {
  readonly serverPort: PlatformAdditionPort;
  readonly platformCards: readonly PlatformCard[];
  readonly listPath: string;
  /** Reads the settings again. */
  readonly onChanged: () => unknown;
};

/** All marketplaces: those in use, and those that could be. */
export function PlatformList({
  serverPort,
  platformCards,
  listPath,
  onChanged,
}: PlatformListInputs) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const historyStackingAtOpening = useHistoryStackingInListWithPage();
  const selectedCodes = platformCards
    .filter((card) => card.isSelected)
    .map((card) => card.platformCode);
  const groups = platformLineGroupsOf(
    platformCards,
    addablePlatformsOf(declaredPlatforms, selectedCodes),
  );
  return (
    <SettingsSurface>
      <div className="flex flex-col gap-1 text-sm leading-6 text-ink-soft">
        <p>フリマを押すと、ログイン・アカウント・そのフリマの既定値を変更できます。</p>
        {selectedCodes.length === 0 && <p>利用するフリマが選ばれていません。</p>}
      </div>
      {groups.map(({ groupTitle, areSelectedPlatforms, platformLines }) => (
        <div key={groupTitle} className="flex flex-col gap-2">
          <p className="text-sm font-medium">{groupTitle}</p>
          <SummaryLineList listLabel={groupTitle} frame={SummaryListFrame.PANEL}>
            {platformLines.map((line) =>
              areSelectedPlatforms && line.platformCard ? (
                <SelectedPlatformLine
                  key={line.platformCode}
                  platformCard={line.platformCard}
                  screenPath={platformSettingsPagePathOf(listPath, line.platformCode)}
                />
              ) : (
                <UnselectedPlatformLine
                  key={line.platformCode}
                  serverPort={serverPort}
                  platformLine={line}
                  listPath={listPath}
                  historyStackingAtOpening={historyStackingAtOpening}
                  onChanged={onChanged}
                />
              ),
            )}
          </SummaryLineList>
        </div>
      ))}
    </SettingsSurface>
  );
}

function SelectedPlatformLine({
  platformCard,
  screenPath,
}: {
  readonly platformCard: PlatformCard;
  readonly screenPath: string;
}) {
  const historyStackingAtOpening = useHistoryStackingInListWithPage();
  const { text, tone } = platformLineSummaryOf(platformCard);
  return (
    <SummaryLine
      leading={
        <PlatformMark
          platform={platformCard}
          look={platformLineMarkLookOf(platformCard)}
          stateText={text}
          size={PlatformMarkSize.ROW}
        />
      }
      label={platformCard.platformName}
      summary={text}
      summaryTone={tone}
      summaryPlacement={SummaryPlacement.BELOW_LABEL_ON_NARROW}
      opening={{ kind: SummaryOpeningKind.SCREEN, screenPath, historyStackingAtOpening }}
    />
  );
}
