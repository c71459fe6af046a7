import type { ComponentProps } from 'react';
import { Drawer as DrawerPrimitive } from 'vaul';
import { cn } from '#screens/kit/basics/cn.ts';

export function Drawer(inputs: ComponentProps<typeof DrawerPrimitive.Root>) {
  // Without the focus in it, the drawer would leave the keyboard to the page behind.
  return <DrawerPrimitive.Root data-slot="drawer" autoFocus {...inputs} />;
}

export function DrawerTrigger(inputs: ComponentProps<typeof DrawerPrimitive.Trigger>) {
  return <DrawerPrimitive.Trigger data-slot="drawer-trigger" {...inputs} />;
}

export function DrawerPortal(inputs: ComponentProps<typeof DrawerPrimitive.Portal>) {
  return <DrawerPrimitive.Portal data-slot="drawer-portal" {...inputs} />;
}

export function DrawerClose(inputs: ComponentProps<typeof DrawerPrimitive.Close>) {
  return <DrawerPrimitive.Close data-slot="drawer-close" {...inputs} />;
}

export function DrawerOverlay({
  className,
  ...inputs
}: ComponentProps<typeof DrawerPrimitive.Overlay>) {
  return (
    <DrawerPrimitive.Overlay
      data-slot="drawer-overlay"
      // Without its mark the library leaves the fading to the classes below.
      data-vaul-overlay={undefined}
      className={cn(
        'fixed inset-0 z-popover bg-black/40 data-[state=closed]:animate-fade-out data-[state=open]:animate-fade-in',
        className,
      )}
      {...inputs}
    />
  );
}

type DrawerContentInputs = ComponentProps<typeof DrawerPrimitive.Content> & {
  readonly overlayClassName?: string;
};

export function DrawerContent({
  className,
  overlayClassName,
  children,
  ...inputs
}: DrawerContentInputs) {
  return (
    <DrawerPortal>
      <DrawerOverlay data-window-overlay="" className={overlayClassName} />
      <DrawerPrimitive.Content
        data-slot="drawer-content"
        className={cn(
          'group/drawer fixed z-popover flex flex-col bg-white shadow-xl outline-hidden',
          'data-[vaul-drawer-direction]:[animation-duration:300ms]! data-[state=closed]:data-[vaul-drawer-direction]:[animation-duration:200ms]!',
          'data-[vaul-drawer-direction=bottom]:inset-x-0 data-[vaul-drawer-direction=bottom]:bottom-0 data-[vaul-drawer-direction=bottom]:max-h-[min(85dvh,calc(100dvh-6rem))] data-[vaul-drawer-direction=bottom]:rounded-t-2xl data-[vaul-drawer-direction=bottom]:pb-[env(safe-area-inset-bottom)]',
          'data-[vaul-drawer-direction=left]:inset-y-0 data-[vaul-drawer-direction=left]:left-0 data-[vaul-drawer-direction=left]:w-[min(20rem,85vw)]',
          'data-[vaul-drawer-direction=right]:inset-y-0 data-[vaul-drawer-direction=right]:right-0 data-[vaul-drawer-direction=right]:w-[min(20rem,85vw)]',
          className,
        )}
        {...inputs}
      >
        <div
          data-slot="drawer-handle"
          aria-hidden="true"
          className="mx-auto mt-2 hidden h-1 w-9 shrink-0 rounded-full bg-line-strong group-data-[vaul-drawer-direction=bottom]/drawer:block"
        />
        {children}
      </DrawerPrimitive.Content>
    </DrawerPortal>
  );
}

export function DrawerHeader({ className, ...inputs }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="drawer-header"
      className={cn('flex flex-col gap-1.5 p-4', className)}
      {...inputs}
    />
  );
}

export function DrawerFooter({ className, ...inputs }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="drawer-footer"
      className={cn('mt-auto flex flex-col gap-2 p-4', className)}
      {...inputs}
    />
  );
}

export function DrawerTitle({
  className,
  ...inputs
}: ComponentProps<typeof DrawerPrimitive.Title>) {
  return (
    <DrawerPrimitive.Title
      data-slot="drawer-title"
      className={cn('font-semibold', className)}
      {...inputs}
    />
  );
}

export function DrawerDescription({
  className,
  ...inputs
}: ComponentProps<typeof DrawerPrimitive.Description>) {
  return (
    <DrawerPrimitive.Description
      data-slot="drawer-description"
      className={cn('text-sm text-ink-faint', className)}
      {...inputs}
    />
  );
}
