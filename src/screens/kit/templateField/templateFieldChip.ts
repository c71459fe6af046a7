import { cn } from '#screens/kit/basics/cn.ts';

/** For the press on a button that works on a template field: focus and caret stay where they are. */
export function keepTemplateFieldFocus(press: { readonly preventDefault: () => void }): void {
  press.preventDefault();
}

/**
 * The look of a field inside a template. Not an inline block: at the end of a line it would catch the
 * caret of Home and End, and what is typed there is lost.
 */
export function templateFieldChipClassOf(isSometimesEmpty: boolean): string {
  return cn(
    'mx-px rounded-md border bg-accent-ground px-1.5 py-[0.11em] text-xs leading-[normal] font-medium whitespace-nowrap text-accent select-all pointer-coarse:py-[0.19em]',
    isSometimesEmpty ? 'border-dashed border-accent' : 'border-accent-line',
  );
}
