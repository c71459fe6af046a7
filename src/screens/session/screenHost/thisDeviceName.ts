/** Tells the seller's PCs apart: Windows（3f9a）. */
export function nameThisDevice(userAgent: string, deviceId: string): string {
  return `${systemNameOf(userAgent)}（${shortDeviceIdOf(deviceId)}）`;
}

/** As it stands in the PC's name, by which the seller's other PCs call it. */
export function shortDeviceIdOf(deviceId: string): string {
  return Array.from(deviceId).slice(0, 4).join('');
}

function systemNameOf(userAgent: string): string {
  if (userAgent.includes('Macintosh')) return 'Mac';
  return userAgent.includes('Windows') ? 'Windows' : 'PC';
}
