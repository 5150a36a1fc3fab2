import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

/** The drawing server that `npm run dev` starts; the development page hands its requests on to it. */
const server = `http://127.0.0.1:${process.env.PORT ?? 5180}`

export default defineConfig({
  plugins: [react()],
  build: {
    outDir: 'dist/pages',
    target: 'es2022',
    chunkSizeWarningLimit: 2500,
    rolldownOptions: { input: 'editor.html' },
  },
  server: {
    port: 5173,
    proxy: {
      '/api': { target: server, ws: true },
      '/uie': server,
      '/login': server,
      '/enter': server,
      '/drawings': server,
      // The list of drawings.
      '^/$': server,
    },
  },
})
