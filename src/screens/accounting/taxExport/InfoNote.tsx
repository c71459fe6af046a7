import { InfoIcon, TriangleAlertIcon } from 'lucide-react';
import { cn } from '#screens/kit/basics/cn.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';

export function InfoNote({
  text,
  isCaution = false,
}: {
  readonly text: string;
  readonly isCaution?: boolean;
}) {
  const Icon = isCaution ? TriangleAlertIcon : InfoIcon;
  return (
    <p
      className={cn(
        'flex items-start gap-1.5 text-xs',
        isCaution ? 'text-warning' : 'text-ink-faint',
      )}
    >
      <Icon aria-hidden="true" className="mt-0.5 size-3.5 shrink-0" />
      <span>{wholeCounts(text)}</span>
    </p>
  );
}
