import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import program from "../package.json" with { type: "json" };

export default defineConfig({
  root: import.meta.dirname,
  plugins: [react()],
  define: { "import.meta.env.STUDIO_VERSION": JSON.stringify(program.version) },
  build: {
    outDir: "../dist/window",
    emptyOutDir: true,
    // The window runs in one known browser, so nothing is translated down for older ones.
    target: "esnext",
    modulePreload: false,
    chunkSizeWarningLimit: 5000,
    reportCompressedSize: false,
    // The browser keeps what it compiled for later starts. By this line it compiles the rooms too, before they are
    // opened for the first time.
    rolldownOptions: { output: { postBanner: "//# allFunctionsCalledOnLoad" } },
  },
  server: {
    port: 5173,
    strictPort: true,
    host: "127.0.0.1",
    // The page itself comes from the studio's own origin; only its changes arrive from here.
    hmr: { protocol: "ws", host: "127.0.0.1", clientPort: 5173 },
    cors: { origin: "http://studio.localhost" },
  },
});
