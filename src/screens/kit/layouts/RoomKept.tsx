import { cn } from '#screens/kit/basics/cn.ts';

/** For something that is still being read: what stands around it doesn't move when it comes. */
export function RoomKept({ className }: { readonly className: string }) {
  return <span aria-hidden="true" className={cn('block shrink-0', className)} />;
}
