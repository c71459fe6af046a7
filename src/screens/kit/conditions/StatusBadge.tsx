import { CheckIcon, ClockIcon } from 'lucide-react';
import { StatusColor } from '#screens/catalogue/lists/statusColor.ts';
import { cn } from '#screens/kit/basics/cn.ts';

export enum StatusBadgeIcon {
  /** Running or waiting. */
  CLOCK = 'clock',
  /** Done. */
  CHECK = 'check',
}

export type BadgeTone = 'neutral' | 'success' | 'warning' | 'danger' | 'info' | 'strong';

export type StatusBadgeRecord = {
  readonly label: string;
  readonly tone: BadgeTone;
  /** Shown while the pointer rests on the badge. */
  readonly title?: string;
  readonly icon?: StatusBadgeIcon;
};

export const BADGE_TONE_OF_STATUS_COLOR: Readonly<Record<StatusColor, BadgeTone>> = {
  [StatusColor.GREEN]: 'success',
  [StatusColor.GRAY]: 'neutral',
  [StatusColor.AMBER]: 'warning',
  [StatusColor.RED]: 'danger',
  [StatusColor.BLUE]: 'info',
  [StatusColor.INK]: 'strong',
};

const CLASS_OF_TONE: Readonly<Record<BadgeTone, string>> = {
  neutral: 'border-line-strong bg-fill text-ink-soft',
  success: 'border-success-line bg-success-ground text-success',
  warning: 'border-warning-line bg-warning-ground text-warning',
  danger: 'border-danger-line bg-danger-ground text-danger',
  info: 'border-accent-line bg-accent-ground text-accent',
  strong: 'border-ink bg-ink text-white',
};

export function StatusBadge({ label, tone, title, icon }: StatusBadgeRecord) {
  const Icon = icon === StatusBadgeIcon.CLOCK ? ClockIcon : CheckIcon;
  return (
    <span
      data-status-badge=""
      title={title}
      className={cn(
        'inline-flex max-w-full items-center gap-1 rounded-full border px-2 py-px text-xs font-medium',
        CLASS_OF_TONE[tone],
      )}
    >
      {icon && (
        <Icon data-status-badge-icon={icon} aria-hidden="true" className="size-3 shrink-0" />
      )}
      {label}
    </span>
  );
}

/** One list holds no two badges with the same label and tone. */
export function StatusBadgeList({ badges }: { readonly badges: readonly StatusBadgeRecord[] }) {
  if (badges.length === 0) return null;
  return (
    <div className="flex flex-wrap gap-1.5">
      {badges.map((badge) => (
        <StatusBadge key={`${badge.tone} ${badge.label}`} {...badge} />
      ))}
    </div>
  );
}
