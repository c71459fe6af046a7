import {
  CircleAlertIcon,
  CircleCheckIcon,
  CirclePauseIcon,
  InfoIcon,
  type LucideIcon,
  MonitorOffIcon,
} from 'lucide-react';
import { WorkLineTone } from '#screens/catalogue/bands/workProgressPolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';

type Mark = { readonly name: string; readonly icon: LucideIcon; readonly className: string };

const MARK_OF_TONE: Readonly<Record<WorkLineTone, Mark>> = {
  [WorkLineTone.PLAIN]: { name: 'info', icon: InfoIcon, className: 'text-mark' },
  [WorkLineTone.SUCCESS]: {
    name: 'circle-check',
    icon: CircleCheckIcon,
    className: 'text-success',
  },
  [WorkLineTone.WAITING]: { name: 'monitor-off', icon: MonitorOffIcon, className: 'text-warning' },
  [WorkLineTone.ATTENTION]: {
    name: 'circle-pause',
    icon: CirclePauseIcon,
    className: 'text-warning',
  },
  [WorkLineTone.DANGER]: { name: 'circle-alert', icon: CircleAlertIcon, className: 'text-danger' },
};

/** The tone's mark, or a ring while plain work goes on. */
export function WorkLineMark({
  tone,
  progressPercent,
}: {
  readonly tone: WorkLineTone;
  readonly progressPercent: number | null;
}) {
  if (progressPercent !== null && tone === WorkLineTone.PLAIN) {
    return <ProgressRing percent={progressPercent} />;
  }
  const { name, icon: Icon, className } = MARK_OF_TONE[tone];
  return <Icon data-work-line-mark={name} aria-hidden="true" className={cn('size-5', className)} />;
}

const RING_RADIUS = 8;
const RING_LENGTH = 2 * Math.PI * RING_RADIUS;

function ProgressRing({ percent }: { readonly percent: number }) {
  const circle = { cx: 10, cy: 10, r: RING_RADIUS, fill: 'none', strokeWidth: 2.5 };
  return (
    <svg
      data-work-line-mark="ring"
      aria-hidden="true"
      viewBox="0 0 20 20"
      className="size-5 -rotate-90"
    >
      <circle {...circle} className="stroke-line" />
      <circle
        {...circle}
        strokeLinecap="round"
        strokeDasharray={`${(RING_LENGTH * percent) / 100} ${RING_LENGTH}`}
        className="stroke-ink transition-[stroke-dasharray] duration-300"
      />
    </svg>
  );
}
