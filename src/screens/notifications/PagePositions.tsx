import { PageNavigation } from '#screens/kit/layouts/PageNavigation.tsx';
import type { NotificationPageNavigation } from './notificationPaging.ts';

export function PagePositions({
  navigation: { firstPosition, lastPosition, nextOffset, previousOffset },
  totalCount,
  onStep,
}: {
  readonly navigation: NotificationPageNavigation;
  readonly totalCount: number;
  readonly onStep: (offset: number) => void;
}) {
  const stepTo = (offset: number | null) => (offset === null ? null : () => onStep(offset));
  return (
    <PageNavigation
      navigationLabel="ページ送り"
      positionText={`${totalCount} 件中 ${firstPosition}〜${lastPosition} 件`}
      previous={{ label: '前へ', onStep: stepTo(previousOffset) }}
      next={{ label: '次へ', onStep: stepTo(nextOffset) }}
    />
  );
}
