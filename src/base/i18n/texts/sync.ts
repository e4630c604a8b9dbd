/** Texts of the sync screen and the app log. */
export const syncTexts = {
  "sync.title": { id: "Sinkronisasi", en: "Sync" },
  "sync.sub": {
    id: "Push/pull manual - watermark - antrean offline",
    en: "Manual push/pull - watermarks - offline queue",
  },
  "sync.blocked": { id: "Kasir diblokir - sync > 7 hari", en: "Cashier blocked - sync > 7 days" },
  "sync.openSync": { id: "Buka Sinkronisasi", en: "Open Sync" },
  "sync.warn": { id: "Peringatan - sync > 3 hari", en: "Warning - sync > 3 days" },
  "sync.blockedMsg": {
    id: "Kode E00044: lakukan push/pull agar bisa transaksi lagi.",
    en: "Code E00044: push/pull to transact again.",
  },
  "sync.warnMsg": {
    id: "Segera sinkronkan agar data tidak menumpuk.",
    en: "Sync soon so data does not pile up.",
  },
  "sync.watermark": { id: "Watermark Terakhir", en: "Last Watermarks" },
  "sync.lastPush": { id: "Push terakhir", en: "Last push" },
  "sync.lastPull": { id: "Pull terakhir", en: "Last pull" },
  "sync.pushNow": { id: "Push Sekarang", en: "Push Now" },
  "sync.pullNow": { id: "Pull Sekarang", en: "Pull Now" },
  "sync.pushing": { id: "Push...", en: "Pushing..." },
  "sync.pulling": { id: "Pull...", en: "Pulling..." },
  "sync.opts": { id: "Opsi Sinkronisasi", en: "Sync Options" },
  "sync.auto": { id: "Sync otomatis berkala", en: "Periodic auto sync" },
  "sync.wifi": { id: "Hanya saat Wi-Fi", en: "Wi-Fi only" },
  "sync.pullOrder": {
    id: "Pull berjalan berurutan: menu dan pengaturan dulu, lalu meja, member, voucher, dan transaksi.",
    en: "Pull runs in order: menus and settings first, then tables, members, vouchers and sales.",
  },
  "sync.queue": { id: "Antrean Offline", en: "Offline Queue" },
  "sync.pending": { id: "tertunda", en: "pending" },
  "sync.emptyQueue": {
    id: "Antrean kosong - semua transaksi sudah terkirim.",
    en: "Queue is empty - everything is sent.",
  },
  "sync.simOld": { id: "Simulasikan sync 5 hari lalu", en: "Simulate a 5-day-old sync" },
  "sync.sent": { id: "Terkirim", en: "Sent" },
  "sync.failed": { id: "Gagal", en: "Failed" },
  "sync.queued": { id: "Antre", en: "Queued" },
  "sync.masterQueued": {
    id: "Tersimpan di perangkat ini - server belum punya jalur untuk data ini.",
    en: "Kept on this device - the server has no route for this data yet.",
  },
  "sync.localOnly": { id: "Lokal - tak perlu push.", en: "Local-only - no push needed." },
  "sync.depositLocal": {
    id: "Deposit tercatat di perangkat ini - tak perlu push.",
    en: "Deposit recorded on this device - no push needed.",
  },
  "sync.orderTypeUnsupported": {
    id: "Mode {mode} tak didukung merchant {type} - butuh backend (BLOCKED).",
    en: "Mode {mode} unsupported for {type} merchant - needs backend (BLOCKED).",
  },
  "sync.duplicateAcked": {
    id: "Duplikat (409) - sudah di server.",
    en: "Duplicate (409) - already on server.",
  },
  "sync.displayConflict": {
    id: "409 {code}, display_no bentrok / respons tak dikenal; tidak ditandai terkirim, perlu tindakan manual.",
    en: "409 {code}, display_no conflict / unrecognized response; not marked sent, needs manual action.",
  },
  "sync.displayRenumberFailed": {
    id: "409 {code}, gagal menerbitkan nomor display baru ({err}); tidak ditandai terkirim, perlu tindakan manual.",
    en: "409 {code}, failed to issue a new display number ({err}); not marked sent, needs manual action.",
  },
  "sync.localOnlyTitle": { id: "Hanya di perangkat ini", en: "On this device only" },
  "sync.localOnlyDesc": {
    id: "Perubahan ini tidak dikirim ke server dan hilang bila data aplikasi dihapus.",
    en: "These changes are not sent to the server and are lost if the app data is cleared.",
  },

  sync_pending: { id: "tertunda", en: "pending" },
  sync_code_warn: { id: "Kode E00043", en: "Code E00043" },
  sync_code_block: { id: "Kode E00044", en: "Code E00044" },
  sync_never: { id: "Belum pernah", en: "Never" },
  sync_push_msg: { id: "Mengirim antrean...", en: "Sending queue..." },
  sync_push_done: {
    id: "Push selesai - terkirim {s}, gagal {f}.",
    en: "Push done - {s} sent, {f} failed.",
  },
  sync_push_fail: {
    id: "Push gagal - periksa koneksi lalu coba lagi.",
    en: "Push failed - check the connection and try again.",
  },
  sync_pull_msg: { id: "Menarik data master...", en: "Pulling master data..." },
  sync_pull_done: {
    id: "Pull selesai - {t} baris (menu {m}, meja {tb}, member {mb}, voucher {v}).",
    en: "Pull done - {t} rows (menus {m}, tables {tb}, members {mb}, vouchers {v}).",
  },
  sync_pull_fail: { id: "Pull gagal.", en: "Pull failed." },
  sync_sim_msg: {
    id: "Simulasi: sync terakhir 5 hari lalu.",
    en: "Simulation: last sync 5 days ago.",
  },
  sync_kind_sale: { id: "Penjualan", en: "Sale" },
  sync_kind_receipt: { id: "Email struk", en: "Receipt email" },
  sync_kind_att: { id: "Absensi", en: "Attendance" },
  sync_kind_other: { id: "Lainnya", en: "Other" },
  sync_att_desc: { id: "Clock-in/out kasir", en: "Cashier clock-in/out" },
  sync_foot: {
    id: "Antrean tersimpan di perangkat ini (penyimpanan aplikasi dan database). Push dan pull menuju server yang diatur. Kasir diblokir setelah 7 hari tanpa sync (kode E00044).",
    en: "The queue is kept on this device (app storage and database). Push and pull go to the configured server. The cashier is blocked after 7 days without a sync (code E00044).",
  },
  sync_no_url: {
    id: "Server belum dikonfigurasi, atur URL server di Pengaturan.",
    en: "Server not configured, set the server URL in Settings.",
  },
  sync_kind_deposit: { id: "Deposit member", en: "Member deposit" },
  sync_kind_shift: { id: "Shift", en: "Shift" },
  sync_kind_voucher: { id: "Voucher", en: "Voucher" },
  sync_kind_member: { id: "Member", en: "Member" },
  sync_local_n: { id: "{n} lokal", en: "{n} local" },
  sync_colleagues_n: {
    id: "{n} menunggu rekan masuk",
    en: "{n} until colleagues sign in",
  },
  sync_money_refused: {
    id: "Uang sudah diterima, tetapi ditolak merchant: {s}",
    en: "Money was taken that the merchant refuses: {s}",
  },
  sync_bad_url: {
    id: "URL server tidak valid, pakai format http(s)://host.",
    en: "Invalid server URL, use http(s)://host format.",
  },
  sync_need_custom: {
    id: "Pilih Server Custom (milik sendiri) di Pengaturan sebelum sync.",
    en: "Pilih Server Custom (milik sendiri) di Pengaturan sebelum sync.",
  },
  sync_not_server: {
    id: "Yang menjawab bukan server - periksa Wi-Fi dan URL server.",
    en: "Something else answered, not the server - check the Wi-Fi and the server URL.",
  },
  srv_offline: {
    id: "Offline — perubahan tersimpan di perangkat.",
    en: "Offline — change kept on this device.",
  },
  srv_rejected: { id: "Server menolak: {m}", en: "Server rejected: {m}" },
  srv_no_order: {
    id: "Tak ada id order server — tak dikirim (bukan kirim buta).",
    en: "No server order id — not sent (never send blind).",
  },
  srv_bad_step: { id: "Transisi tak valid: {f} → {t}.", en: "Invalid transition: {f} → {t}." },

  "log.title": { id: "Log Aplikasi", en: "App Log" },
  "log.sub": {
    id: "Kejadian sync, cetak, shift, display",
    en: "Sync, print, shift and display events",
  },
  "log.info": { id: "Info", en: "Info" },
  "log.warn": { id: "Peringatan", en: "Warning" },
  "log.error": { id: "Error", en: "Error" },
  "log.noLog": { id: "Tidak ada log", en: "No logs" },
  "log.noLogSub": { id: "Belum ada kejadian pada filter ini", en: "No events for this filter yet" },
  "log.detail": { id: "Detail Log", en: "Log Detail" },
  "log.export": { id: "Ekspor", en: "Export" },
  "log.clear": { id: "Hapus", en: "Clear" },
  "log.tapDetail": { id: "ketuk utk detail", en: "tap for detail" },
  log_empty_export: { id: "Tidak ada log untuk diekspor.", en: "No logs to export." },
  sync_no_id_again: {
    id: "Server tidak menyebut nomornya - ditanya lagi pada push berikutnya.",
    en: "The server didn't say its number - asked again with the next push.",
  },
  sync_no_id_order: {
    id: "Server tidak menyebut nomor order ini: pembayarannya tidak bisa dilaporkan, catat sendiri di server.",
    en: "The server never said this order's number: its payment can't be reported, book it there by hand.",
  },
  sync_no_id_drawer: {
    id: "Server tidak menyebut nomor laci kas ini: uang masuk, keluar dan hitungannya tidak bisa dilaporkan, catat sendiri di server.",
    en: "The server never said this drawer's number: its cash movements and count can't be reported, book them there by hand.",
  },
} as const;
