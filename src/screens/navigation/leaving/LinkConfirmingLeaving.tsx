import { Link, type LinkProps } from 'react-router';
import { type LinkFollowingOptions, useConfirmedLinkFollowing } from './confirmedLeaving.ts';

type LinkConfirmingLeavingInputs = Omit<LinkProps, 'to'> &
  LinkFollowingOptions & { readonly to: string };

/** A link to a screen of the main window. Asks before unsaved work would be lost. */
export function LinkConfirmingLeaving({
  to,
  onClick,
  historyStackingAtFollowing,
  returnPath,
  ...attributes
}: LinkConfirmingLeavingInputs) {
  const followConfirmed = useConfirmedLinkFollowing(to, undefined, {
    historyStackingAtFollowing,
    returnPath,
  });
  return (
    <Link
      to={to}
      onClick={(event) => {
        followConfirmed(event);
        onClick?.(event);
      }}
      {...attributes}
    />
  );
}
