import { Popover as PopoverPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';

export function Popover(inputs: ComponentProps<typeof PopoverPrimitive.Root>) {
  return <PopoverPrimitive.Root data-slot="popover" {...inputs} />;
}

export function PopoverTrigger({
  onClick,
  ...inputs
}: ComponentProps<typeof PopoverPrimitive.Trigger>) {
  return (
    <PopoverPrimitive.Trigger
      data-slot="popover-trigger"
      onClick={(event) => {
        onClick?.(event);
        // The second click of a double click would close it again.
        if (event.detail > 1) event.preventDefault();
      }}
      {...inputs}
    />
  );
}

export function PopoverAnchor(inputs: ComponentProps<typeof PopoverPrimitive.Anchor>) {
  return <PopoverPrimitive.Anchor data-slot="popover-anchor" {...inputs} />;
}

export function PopoverContent({
  align = 'center',
  sideOffset = 4,
  className,
  ...inputs
}: ComponentProps<typeof PopoverPrimitive.Content>) {
  return (
    <PopoverPrimitive.Portal>
      <PopoverPrimitive.Content
        data-slot="popover-content"
        align={align}
        sideOffset={sideOffset}
        className={cn(
          'z-popover max-h-(--radix-popover-content-available-height) w-72 origin-(--radix-popover-content-transform-origin) overflow-y-auto rounded-xl border border-line bg-white p-4 shadow-md outline-hidden',
          'data-[state=closed]:animate-disappear data-[state=open]:animate-appear',
          'data-[side=bottom]:[--from-y:-0.5rem] data-[side=left]:[--from-x:0.5rem] data-[side=right]:[--from-x:-0.5rem] data-[side=top]:[--from-y:0.5rem]',
          className,
        )}
        {...inputs}
      />
    </PopoverPrimitive.Portal>
  );
}
