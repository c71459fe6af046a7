import { type ClassValue, clsx } from 'clsx';
import { extendTailwindMerge } from 'tailwind-merge';

/** Joins class names; of two that set the same property the later one stays. */
export function cn(...values: ClassValue[]): string {
  return mergeClasses(clsx(values));
}

const mergeClasses = extendTailwindMerge({
  extend: {
    classGroups: {
      z: [{ z: ['band', 'menu', 'popover', 'window', 'picker', 'tooltip'] }],
    },
    theme: {
      animate: ['appear', 'disappear', 'fade-in', 'fade-out'],
      container: ['placement', 'pane', 'wide'],
    },
  },
});
