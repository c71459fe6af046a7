import { useId, useState } from 'react';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { FigureBand } from '#screens/kit/tradesAndListings/FigureBand.tsx';
import { AccountingTotalsSection } from './AccountingTotalsSection.tsx';
import { describePeriodTotalCards } from './periodTotalCards.ts';
import type { AccountingSettlementsView } from './settlementsView.ts';

/** Every figure opens the same breakdown. */
export function PeriodTotalCardsSection({
  settlementsView,
}: {
  readonly settlementsView: AccountingSettlementsView;
}) {
  const [pressedHeading, setPressedHeading] = useState<string | null>(null);
  const headingId = useId();
  const breakdownId = useId();
  const { cards, sideCards } = describePeriodTotalCards(settlementsView);
  return (
    <section aria-labelledby={headingId} className="flex flex-col gap-2">
      <h2 id={headingId} className="sr-only">
        期間の合計
      </h2>
      {settlementsView.settlementsWithoutDateKindText && (
        <p className="text-sm leading-6 text-warning">
          {wholeCounts(settlementsView.settlementsWithoutDateKindText)}
        </p>
      )}
      <FigureBand
        items={cards}
        pressing={{
          pressedHeading,
          onPress: (heading) => setPressedHeading(heading === pressedHeading ? null : heading),
          controlledId: breakdownId,
        }}
        sideItems={sideCards}
        sideHint={
          <InfoHint label="オプションの手数料と寄付">
            販売利益は、売上から販売手数料・送料・オプションの手数料・寄付を引いた額です。金額はフリマの明細の額のままです。
          </InfoHint>
        }
      />
      <div id={breakdownId} className="pt-2 empty:hidden">
        {pressedHeading !== null && <AccountingTotalsSection view={settlementsView} />}
      </div>
    </section>
  );
}
