/** Names one creation for the server: sent again under the same id, it creates nothing more. */
export function newCreatingRequestId(): string {
  try {
    return crypto.randomUUID();
  } catch {
    // A page that is served without encryption has no `randomUUID`.
    return `${Date.now()}-${Math.random().toString(36).slice(2, 12)}`;
  }
}
