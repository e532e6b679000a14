import { defineConfig } from 'vite'

export default defineConfig({
  base: './',
  build: { rollupOptions: { input: 'scripts/bench/bare.html' }, emptyOutDir: true }
})
