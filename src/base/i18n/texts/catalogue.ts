/** Texts of the menu management and the stock. */
export const catalogueTexts = {
  "menu.title": { id: "Manajemen Menu", en: "Menu Management" },
  "menu.searchPh": { id: "Cari menu...", en: "Search menus..." },
  "menu.downloadImages": { id: "Unduh Gambar", en: "Download Images" },
  "menu.imgOk": { id: "Gambar tersedia", en: "Image available" },
  "menu.imgMissing": { id: "Gambar belum ada", en: "No image yet" },
  "menu.downloading": { id: "Mengunduh...", en: "Downloading..." },
  "menu.soldOut": { id: "HABIS", en: "SOLD OUT" },
  "menu.markSold": { id: "Tandai habis", en: "Mark sold out" },
  "menu.editBtn": { id: "Ubah", en: "Edit" },
  "menu.editTitle": { id: "Ubah Menu", en: "Edit Menu" },
  "menu.menuName": { id: "Nama menu *", en: "Menu name *" },
  "menu.price": { id: "Harga (Rp) *", en: "Price (IDR) *" },
  "menu.group": { id: "Grup menu", en: "Menu group" },
  "menu.saveChanges": { id: "Simpan Perubahan", en: "Save Changes" },
  "menu.imgUrlOk": {
    id: "Alamat gambar valid dan dipakai langsung - mengunduh berkas gambar butuh layanan berkas.",
    en: "The image address is valid and used directly - downloading image files needs a file service.",
  },
  "menu.imgFail": {
    id: "Unduh gambar gagal - periksa koneksi lalu coba lagi.",
    en: "Image download failed - check the connection and try again.",
  },
  "menu.imgAllOk": { id: "Semua gambar menu sudah lengkap.", en: "All menu images are complete." },
  "menu.invalidForm": {
    id: "Nama min. 3 huruf dan harga harus lebih dari 0.",
    en: "Name min. 3 chars and price must be more than 0.",
  },
  "menu.savedSync": {
    id: "Perubahan menu tersimpan di perangkat ini.",
    en: "Menu changes are saved on this device.",
  },
  "menu.readonlyCatalog": {
    id: "Katalog read-only di POS — kelola nama, harga, dan grup menu di dashboard web. Toggle Habis tetap aktif untuk operasional harian.",
    en: "Catalog is read-only on POS — manage menu names, prices, and groups in the web dashboard. The Sold-out toggle stays on for daily operations.",
  },
  "menu.emptyCatalog": {
    id: "Belum ada menu. Tarik data atau kelola katalog di dashboard web.",
    en: "No menus yet. Pull data or manage the catalog in the web dashboard.",
  },
  "menu.otherGroup": { id: "Lainnya", en: "Other" },
  "menu.price_aud": { id: "Harga (A$) *", en: "Price (A$) *" },
  menu_del_title: { id: 'Hapus "{name}"?', en: 'Delete "{name}"?' },
  menu_del_body: {
    id: "Menu ini akan dihapus dari katalog.",
    en: "This menu will be removed from the catalog.",
  },

  "stock.title": { id: "Pengaturan Stok", en: "Stock Settings" },
  "stock.tracking": { id: "Pelacakan Stok", en: "Stock Tracking" },
  "stock.trackMenu": { id: "Lacak stok menu", en: "Track menu stock" },
  "stock.lowWarn": { id: "Peringatan stok menipis", en: "Low stock warning" },
  "stock.lowLimit": { id: "Batas stok menipis", en: "Low stock limit" },
  "stock.lowLimitManaged": {
    id: "Batas dikelola server — diselaraskan tiap login.",
    en: "Limit managed by server — synced on each login.",
  },
  "stock.sellEmpty": { id: "Tetap jual saat stok habis", en: "Keep selling when out of stock" },
  "stock.online": { id: "Stok Menu Online", en: "Online Menu Stock" },
  "stock.onlineSub": {
    id: "Menu online (Tamboru order) ikut stok lokal bila sinkron aktif.",
    en: "Online menus (Tamboru orders) follow local stock when sync is on.",
  },
  "stock.syncOnline": { id: "Sinkron stok online", en: "Sync online stock" },
  "stock.showOnline": { id: "Tampil di menu online", en: "Show on online menu" },
  "stock.trackItem": { id: "Lacak stok item ini", en: "Track stock for this item" },
  "stock.opname": { id: "Opname Stok (Server)", en: "Stock Count (Server)" },
  "stock.opnameSub": {
    id: "Kirim hasil hitung ke draf opname server. Finalisasi oleh owner.",
    en: "Send counted quantities to the server draft. Finalized by owner.",
  },
  "stock.pushOpname": { id: "Kirim hasil opname", en: "Send count" },
  "stock.opnameResult": {
    id: "Terkirim {ok}, tak cocok {skip}, gagal {fail}.",
    en: "Sent {ok}, unmatched {skip}, failed {fail}.",
  },
  "stock.opnameNoTerminal": {
    id: "Belum login terminal — hasil tersimpan lokal.",
    en: "Not logged in to a terminal — kept locally.",
  },
  "stock.opnameFailed": {
    id: "Gagal mengirim — periksa koneksi.",
    en: "Send failed — check the connection.",
  },
  "stock.low": { id: "MENIPIS", en: "LOW" },
  "stock.empty": { id: "HABIS", en: "OUT" },
  "stock.roundInfo": {
    id: "Pembulatan: {mode} - terdekat {n} - langkah {n}",
    en: "Rounding: {mode} - nearest {n} - step {n}",
  },
  stock_round_info: {
    id: "Pembulatan: {mode} - terdekat {n} - langkah {n}",
    en: "Rounding: {mode} - nearest {n} - step {n}",
  },
  "master.localOnlyNote": {
    id: "Hanya tersimpan di perangkat ini, dapat ditimpa saat tarik data dari server.",
    en: "Stored on this device only, may be overwritten when pulling from the server.",
  },
} as const;
