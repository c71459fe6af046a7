import { cn } from '#renderer/screenComponents/basics/cn.ts';

/** For the press on a button that works on a template field: focus and caret stay where they are. */
export function keepTemplateFieldFocus(press: { readonly preventDefault: () => void }): void {
  press.preventDefault();
}

/** The look of a field inside a template. */
export function templateFieldChipClassOf(isSometimesEmpty: boolean): string {
  return cn(
    'mx-px inline-block h-5.5 rounded-md border bg-accent-ground px-1.5 text-xs leading-5 font-medium whitespace-nowrap text-accent select-all pointer-coarse:h-6 pointer-coarse:leading-5.5',
    isSometimesEmpty ? 'border-dashed border-accent' : 'border-accent-line',
  );
}
