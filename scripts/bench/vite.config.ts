import { defineConfig, mergeConfig } from 'vite'
import app from '../../vite.config.ts'

export default mergeConfig(
  app,
  defineConfig({
    build: { rollupOptions: { input: ['scripts/bench/bare.html', 'scripts/bench/table.html'] }, emptyOutDir: true }
  })
)
