import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

/** The page that both windows load. */
export default defineConfig({
  root: 'src/renderer',
  base: './',
  plugins: [react(), tailwindcss()],
  build: {
    outDir: '../../dist/page',
    emptyOutDir: true,
    target: 'chrome140',
    // The page's content policy allows no data: scripts; small files stay files.
    assetsInlineLimit: 0,
  },
});
