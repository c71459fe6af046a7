/** Tells the seller's PCs apart: Windows（3f9a）. */
export function nameThisDevice(userAgent: string, deviceId: string): string {
  const idStart = Array.from(deviceId).slice(0, 4).join('');
  return `${systemNameOf(userAgent)}（${idStart}）`;
}

function systemNameOf(userAgent: string): string {
  if (userAgent.includes('Macintosh')) return 'Mac';
  return userAgent.includes('Windows') ? 'Windows' : 'PC';
}
