import { type Session, session } from 'electron';
import { cookieSessionNameOf } from '#device/cookieSessionPolicy.ts';

/** The cookies of a marketplace. Its pages get no permission of any kind. */
export function marketplaceSessionOf(platformKey: string): Session {
  const marketplaceSession = session.fromPartition(cookieSessionNameOf(platformKey));
  marketplaceSession.setPermissionRequestHandler((_page, _permission, answer) => answer(false));
  marketplaceSession.setPermissionCheckHandler(() => false);
  return marketplaceSession;
}
