import { defineConfig, mergeConfig } from 'vite'
import app from '../../vite.config.ts'

export default mergeConfig(
  app,
  defineConfig({
    build: {
      rolldownOptions: {
        input: ['scripts/bench/bare.html', 'scripts/bench/table.html'],
        // Each page has all that it needs to itself.
        output: { codeSplitting: true }
      },
      emptyOutDir: true
    }
  })
)
