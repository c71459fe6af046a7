import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';

/** For the lines of trades and of notices, which can be pressed all over. */
export function messageLineClassOf(isOpened: boolean): string {
  return cn(
    'relative block w-full px-4 py-3 text-left',
    focusRingInsideClass,
    isOpened ? 'bg-accent-ground' : 'hover:bg-hover',
  );
}

export function UnreadDot() {
  return (
    <span className="absolute top-1/2 left-1 size-2 -translate-y-1/2 rounded-full bg-danger">
      <span className="sr-only">未読</span>
    </span>
  );
}
