/** Pictures of things that a seller might sell, for sample scenes. */
export const SAMPLE_PHOTOS = {
  coat: photoOf(
    '#e8e2d8',
    '<path d="M40 16h20l16 8 10 40-10 3-7-22v43H31V45l-7 22-10-3 10-40z" fill="#31405e"/><path d="M40 16l10 24 10-24z" fill="#f2eee6"/><path d="M50 40v48M36 58h7M57 58h7" stroke="#1f2a41" stroke-width="2"/>',
  ),
  camera: photoOf(
    '#d9e3e6',
    '<rect x="16" y="34" width="68" height="40" rx="6" fill="#3a3d42"/><rect x="38" y="26" width="24" height="12" rx="3" fill="#55595f"/><circle cx="50" cy="54" r="15" fill="#15171a"/><circle cx="50" cy="54" r="8" fill="#5b7fa6"/>',
  ),
  mug: photoOf(
    '#f3e6dc',
    '<rect x="26" y="32" width="38" height="42" rx="6" fill="#b8654a"/><path d="M64 42h6a10 10 0 0 1 0 20h-6" fill="none" stroke="#b8654a" stroke-width="6"/>',
  ),
  shoes: photoOf(
    '#e3eadf',
    '<path d="M16 62c14 0 16-18 24-24l12 16c8 8 30 4 32 16v4H16z" fill="#f7f7f4" stroke="#50705b" stroke-width="3"/><path d="M16 74h68v5H16z" fill="#50705b"/>',
  ),
  whiteShirt: photoOf(
    '#ffffff',
    '<path d="M38 24 18 36l6 14 8-4v32h36V46l8 4 6-14-20-12-12 8z" fill="#fbfbfb" stroke="#dfe2e6" stroke-width="2"/>',
  ),
} as const;

export const UNREADABLE_SAMPLE_PHOTO = 'data:image/png;base64,AAAA';

function photoOf(ground: string, drawing: string): string {
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100"><rect width="100" height="100" fill="${ground}"/>${drawing}</svg>`;
  return `data:image/svg+xml,${encodeURIComponent(picture)}`;
}
