import { Tooltip as TooltipPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';

export function TooltipProvider({
  delayDuration = 0,
  ...inputs
}: ComponentProps<typeof TooltipPrimitive.Provider>) {
  return (
    <TooltipPrimitive.Provider
      data-slot="tooltip-provider"
      delayDuration={delayDuration}
      {...inputs}
    />
  );
}

/** Opens as soon as the pointer rests on its trigger. */
export function Tooltip(inputs: ComponentProps<typeof TooltipPrimitive.Root>) {
  return (
    <TooltipProvider>
      <TooltipPrimitive.Root data-slot="tooltip" {...inputs} />
    </TooltipProvider>
  );
}

export function TooltipTrigger({
  onFocus,
  ...inputs
}: ComponentProps<typeof TooltipPrimitive.Trigger>) {
  return (
    <TooltipPrimitive.Trigger
      data-slot="tooltip-trigger"
      onFocus={(event) => {
        onFocus?.(event);
        // The tooltip would open with a press, and stay open as a closed window returns the focus.
        if (!event.currentTarget.matches(':focus-visible')) event.preventDefault();
      }}
      {...inputs}
    />
  );
}

export function TooltipContent({
  sideOffset = 0,
  collisionPadding = 16,
  className,
  children,
  ...inputs
}: ComponentProps<typeof TooltipPrimitive.Content>) {
  return (
    <TooltipPrimitive.Portal>
      <TooltipPrimitive.Content
        data-slot="tooltip-content"
        sideOffset={sideOffset}
        collisionPadding={collisionPadding}
        className={cn(
          'z-tooltip w-fit max-w-[min(24rem,calc(100vw-2rem))] origin-(--radix-tooltip-content-transform-origin) animate-appear rounded-lg bg-ink px-3 py-2 text-xs leading-relaxed text-white',
          className,
        )}
        {...inputs}
      >
        {children}
        <TooltipPrimitive.Arrow className="z-tooltip fill-ink" />
      </TooltipPrimitive.Content>
    </TooltipPrimitive.Portal>
  );
}
