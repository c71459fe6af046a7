import { toast } from 'sonner';

/**
 * Tells why a pressed operation does nothing now. Of one reason there is one toast, however often the
 * operation is pressed.
 */
export function showUnavailableReason(reason: string, toastKind = 'unavailable'): void {
  toast.warning(reason, { id: `${toastKind}-${reason}` });
}

/**
 * The reason for assistive technology. Stands beside the button, which names the id in its
 * `aria-describedby`; inside the button it would become a part of its name.
 */
export function UnavailableReasonText({
  id,
  reason,
}: {
  readonly id: string;
  readonly reason: string;
}) {
  return (
    <span id={id} className="sr-only">
      {reason}
    </span>
  );
}
