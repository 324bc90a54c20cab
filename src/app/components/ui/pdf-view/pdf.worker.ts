// Angular bundles this file as a worker, so pdf.js needs no entry among the assets.
import 'pdfjs-dist/legacy/build/pdf.worker.min.mjs';
