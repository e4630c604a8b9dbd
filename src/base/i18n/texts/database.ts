/** Messages for a database that can't be used, or not yet. */
export const databaseTexts = {
  db_elsewhere_title: {
    id: "Tamboru sudah terbuka di tab lain",
    en: "Tamboru is open in another tab",
  },
  db_elsewhere_body: {
    id: "Data kasir hanya bisa dipakai satu tab. Tutup tab yang lain, lalu coba lagi di sini.",
    en: "Only one tab can use the till's data. Close the other tab, then try again here.",
  },
  db_closed_title: { id: "Data kasir tidak bisa dibuka", en: "The till's data can't be opened" },
  db_closed_body: {
    id: "Tanpa data itu tidak ada penjualan yang tersimpan. Coba lagi, atau mulai ulang perangkat ini.",
    en: "Without it, nothing that is sold would be kept. Try again, or restart this device.",
  },
  db_damaged_title: {
    id: "Data kasir di perangkat ini rusak",
    en: "The till's data on this device is damaged",
  },
  db_damaged_body: {
    id: "Tanpa data itu tidak ada penjualan yang tersimpan. Coba lagi dulu. Kalau tetap gagal, mulai dengan data baru: menu, meja dan member diambil lagi dari server, dan penjualan yang belum terkirim tetap dikirim.",
    en: "Without it, nothing that is sold would be kept. Try again first. If that fails, begin with new data: menu, tables and members come back from the server, and sales that still wait are sent.",
  },
  db_indexing_title: { id: "Menyiapkan versi baru", en: "Getting the new version ready" },
  db_indexing_body: {
    id: "Penjualan di perangkat ini sedang diurutkan ulang. Ini hanya sekali, kurang dari satu menit.",
    en: "The sales on this device are being sorted anew. This happens once and takes less than a minute.",
  },
  db_retry: { id: "Coba lagi", en: "Try again" },
  db_anew: { id: "Mulai dengan data baru", en: "Begin with new data" },
  db_anew_ask: { id: "Mulai dengan data baru?", en: "Begin with new data?" },
  db_anew_body: {
    id: "Data lama tidak dihapus, tetapi tidak dipakai lagi. Riwayat di perangkat ini kosong.",
    en: "The old data is not deleted, but it is no longer used. The history on this device starts empty.",
  },
} as const;
