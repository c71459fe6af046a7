import type { ComponentProps } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';

/** Stands in for what is still being read. Its size and shape come from `className`. */
export function Skeleton({ className, ...attributes }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="skeleton"
      className={cn(
        'relative overflow-hidden rounded-lg bg-ink/6',
        'after:absolute after:inset-0 after:-translate-x-full after:animate-sheen after:bg-linear-to-r after:from-transparent after:via-white/70 after:to-transparent',
        className,
      )}
      {...attributes}
    />
  );
}
