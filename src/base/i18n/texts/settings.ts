/** Texts of the settings, the help, the about screen and the screen that shows web pages. */
export const settingsTexts = {
  "settings.title": { id: "Pengaturan", en: "Settings" },
  "settings.terminalServer": { id: "Terminal dan Server", en: "Terminal and Server" },
  "settings.terminal": { id: "Terminal", en: "Terminal" },
  "settings.deviceRole": { id: "Peran Perangkat", en: "Device Role" },
  "settings.deviceRoleSub": {
    id: "Kasir, dapur, atau tampilan pelanggan",
    en: "Cashier, kitchen or customer display",
  },
  "settings.server": { id: "Server", en: "Server" },
  "settings.printerPrint": { id: "Printer dan Cetak", en: "Printers and Printing" },
  "settings.printConn": { id: "Koneksi Printer", en: "Printer Connections" },
  "settings.printConnSub": {
    id: "Station kasir/dapur - BT - LAN - Star",
    en: "Cashier/kitchen stations - BT - LAN - Star",
  },
  "settings.menuPrint": { id: "Pengaturan Cetakan Menu", en: "Menu Print Settings" },
  "settings.menuPrintSub": {
    id: "Grup menu ke printer dapur, checker, atau label",
    en: "Menu groups to kitchen, checker or label printers",
  },
  "settings.autoCut": { id: "Potong Otomatis", en: "Auto Cut" },
  "settings.autoCutSub": {
    id: "Potong kertas setelah struk dan tiket tercetak",
    en: "Cut the paper after each receipt and ticket",
  },
  "settings.operational": { id: "Operasional", en: "Operations" },
  "settings.stock": { id: "Pengaturan Stok", en: "Stock Settings" },
  "settings.stockSub": {
    id: "Pelacakan stok - batas menipis - opname",
    en: "Stock tracking - low limit - stock count",
  },
  "settings.tableTimer": { id: "Timer Meja", en: "Table Timer" },
  "settings.tableTimerSub": {
    id: "Batas waktu duduk dan peringatannya",
    en: "Seating time limit and its warning",
  },
  "settings.newOrderSound": { id: "Bunyi Pesanan Baru", en: "New Order Sound" },
  "settings.newOrderSoundSub": {
    id: "Bunyikan notifikasi saat pesanan masuk",
    en: "Play a sound when an order arrives",
  },
  "settings.autoKitchen": { id: "Cetak Otomatis Dapur", en: "Auto Kitchen Print" },
  "settings.autoKitchenSub": {
    id: "Perangkat dapur mencetak tiap tiket baru",
    en: "The kitchen's own device prints each new ticket",
  },
  "settings.displayScan": { id: "Tampilan dan Pindai", en: "Display and Scan" },
  "settings.customerDisplay": { id: "Tampilan Pelanggan", en: "Customer Display" },
  "settings.customerDisplaySub": {
    id: "Antrean dan total berjalan untuk pelanggan",
    en: "Queue and running total for customers",
  },
  "settings.idle": { id: "Layar Idle", en: "Idle Screen" },
  "settings.idleSub": {
    id: "Promo, jam buka, dan antrean untuk pengunjung",
    en: "Promos, open hours and queue for visitors",
  },
  "settings.scanQr": { id: "Pindai QR", en: "Scan QR" },
  "settings.scanQrSub": {
    id: "Klaim terminal - Tamboru order - member",
    en: "Claim terminal - Tamboru orders - members",
  },
  "settings.dataHelp": { id: "Data dan Bantuan", en: "Data and Help" },
  "settings.sync": { id: "Sinkronisasi", en: "Sync" },
  "settings.syncSub": {
    id: "Push/pull manual - antrean offline",
    en: "Manual push/pull - offline queue",
  },
  "settings.log": { id: "Log Aplikasi", en: "App Log" },
  "settings.logSub": {
    id: "Kejadian sync, cetak, shift, dan display",
    en: "Sync, print, shift and display events",
  },
  "settings.backup": { id: "Cadangkan Data", en: "Back Up Data" },
  "settings.backupSub": {
    id: "Segera hadir - butuh layanan clipboard yang belum ada di aplikasi ini. Tidak ada data yang dikirim.",
    en: "Coming soon - needs a clipboard service that this app does not have yet. No data is sent.",
  },
  "settings.language": { id: "Bahasa", en: "Language" },
  "settings.languageName": { id: "Indonesia", en: "English" },
  "settings.help": { id: "Bantuan", en: "Help" },
  "settings.helpSub": { id: "FAQ dan panduan singkat", en: "FAQ and short guide" },
  "settings.about": { id: "Tentang Aplikasi", en: "About the App" },
  "settings.logout": { id: "Keluar", en: "Log Out" },
  "settings.claimTerminal": { id: "Klaim Terminal", en: "Claim Terminal" },
  "settings.claimSub": {
    id: "Samakan dengan data terminal di server Anda.",
    en: "Match the terminal data on your server.",
  },
  "settings.terminalCode": { id: "Kode terminal", en: "Terminal code" },
  "settings.branchId": { id: "ID cabang", en: "Branch ID" },
  "settings.branchName": { id: "Nama cabang", en: "Branch name" },
  "settings.branchNamePh": { id: "Contoh: Cabang Utama", en: "Example: Main Branch" },
  "settings.notClaimed": {
    id: "Belum diklaim - isi kode terminal",
    en: "Not claimed - enter terminal code",
  },
  "settings.noServer": { id: "Belum diisi (mode Custom kosong)", en: "Empty (Custom mode blank)" },
  sett_denied_title: { id: "Akses ditolak", en: "Access denied" },
  sett_denied_msg: {
    id: "Akses ditolak: perlu supervisor/admin ({r})",
    en: "Access denied: supervisor/admin required ({r})",
  },
  "term.settingsOk": { id: "Pengaturan terminal diperbarui.", en: "Terminal settings updated." },
  "term.settingsFail": {
    id: "Gagal mengambil pengaturan terminal - coba lagi.",
    en: "Could not load the terminal settings - try again.",
  },
  term_verify_ok: { id: "Terminal terverifikasi.", en: "Terminal verified." },

  "about.version": { id: "Versi 1.0.0", en: "Version 1.0.0" },
  "about.heroSub": {
    id: "Aplikasi kasir restoran dan ritel - offline-first",
    en: "Restaurant and retail cashier app - offline-first",
  },
  "about.package": { id: "Paket", en: "Package" },
  "about.branch": { id: "Cabang", en: "Branch" },
  "about.terminal": { id: "Terminal", en: "Terminal" },
  "about.env": { id: "Lingkungan", en: "Environment" },
  "about.envVal": { id: "Production", en: "Production" },
  "about.printer": { id: "Printer", en: "Printers" },
  "about.title": { id: "Tentang", en: "About" },
  "about.body": {
    id: "Tamboru Order membantu kasir mencatat pesanan, mencetak struk dan tiket dapur, mengelola member, serta menyinkronkan data ke server saat online. Cetak lewat Bluetooth atau LAN tetap jalan tanpa internet; kirim nyata ke printer butuh modul printer native.",
    en: "Tamboru Order helps cashiers record orders, print receipts and kitchen tickets, manage members, and sync data to the server when online. Printing over Bluetooth or LAN works without internet; real sending to a printer needs the native printer module.",
  },
  "about.foot": { id: "© 2026 Mervado", en: "© 2026 Mervado" },
  "help.title": { id: "Bantuan", en: "Help" },
  "help.sub": { id: "FAQ dan panduan singkat operasional", en: "FAQ and short operations guide" },
  "help.more": { id: "Butuh bantuan lebih lanjut?", en: "Need more help?" },
  "help.contact": {
    id: "Hubungi admin cabang atau tim support Tamboru (jam operasional 08.00-21.00 {tz}).",
    en: "Contact the branch admin or Tamboru support (operating hours 08.00-21.00 {tz}).",
  },

  help_faq1_q: { id: "Bagaimana cara klaim terminal baru?", en: "How do I claim a new terminal?" },
  help_faq1_a: {
    id: "Pilih cabang dan terminal, lalu masukkan PIN terminal dari dashboard owner. Bisa juga lewat layar Klaim Terminal: pindai QR klaim atau isi kode terminal.",
    en: "Select the branch and the terminal, then enter the terminal PIN from the owner dashboard. You can also use the Claim Terminal screen: scan the claim QR or enter the terminal code.",
  },
  help_faq2_q: {
    id: "Kenapa printer Bluetooth tidak ditemukan?",
    en: "Why is my Bluetooth printer not found?",
  },
  help_faq2_a: {
    id: "Pastikan printer menyala dan tidak terhubung ke perangkat lain, lalu pindai dan pairing dari layar Printer. Cetak nyata butuh modul printer native.",
    en: "Make sure the printer is on and not paired with another device, then scan and pair it from the Printers screen. Real printing needs the native printer module.",
  },
  help_faq3_q: {
    id: "Kenapa printer LAN tidak mencetak?",
    en: "Why does my LAN printer not print?",
  },
  help_faq3_a: {
    id: "Pastikan printer dan perangkat ini satu jaringan, lalu cek alamat IP dan port-nya - umumnya port 9100.",
    en: "Make sure the printer and this device share one network, then check the IP address and port - usually port 9100.",
  },
  help_faq4_q: {
    id: "Apa arti peringatan sync lebih dari 3 hari?",
    en: "What does the 3-day sync warning mean?",
  },
  help_faq4_a: {
    id: "Data sudah lebih dari 3 hari belum tersinkron. Lakukan push dan pull di layar Sinkronisasi. Lewat 7 hari, kasir diblokir sampai sync berhasil.",
    en: "Your data has not been synced for more than 3 days. Push and pull from the Sync screen. After 7 days the cashier is blocked until a sync succeeds.",
  },
  help_faq5_q: {
    id: "Kenapa tiket dapur tidak pernah keluar?",
    en: "Why do kitchen tickets never arrive?",
  },
  help_faq5_a: {
    id: "Aktifkan Cetak Otomatis Dapur di Pengaturan, lalu buka Cetakan Menu dan pastikan tiap grup menu punya station tujuan.",
    en: "Turn on Auto Kitchen Print in Settings, then open Menu Printing and make sure each menu group has a station to print to.",
  },
  help_faq6_q: {
    id: "Bagaimana cara mengatur batas waktu meja?",
    en: "How do I set table time limits?",
  },
  help_faq6_a: {
    id: "Buka Pengaturan → Timer Meja, aktifkan timernya, lalu isi batas waktu dan waktu peringatan.",
    en: "Open Settings → Table Timer, turn the timer on, then enter the time limit and the warning time.",
  },
  help_faq7_q: {
    id: "Kenapa menu yang habis masih bisa dipesan?",
    en: "Why can sold-out menus still be ordered?",
  },
  help_faq7_a: {
    id: 'Matikan "Tetap jual saat stok habis" di Pengaturan Stok, atau tandai menunya habis di Manajemen Menu.',
    en: 'Turn off "Keep selling when out of stock" in Stock Settings, or mark the item sold out in Menu Management.',
  },
  help_faq8_q: {
    id: "Apa yang tampil di layar pelanggan?",
    en: "What does the customer display show?",
  },
  help_faq8_a: {
    id: "Antrean pesanan, item dan total pesanan yang berjalan, cara bayar lewat QRIS, dan promo.",
    en: "The order queue, the items and total of the active order, how to pay via QRIS, and promos.",
  },

  web_browser: { id: "Browser ›", en: "Browser ›" },
  web_title: { id: "Halaman Web", en: "Web Page" },
  web_close: { id: "‹ Tutup", en: "‹ Close" },
  web_empty: { id: "Tidak ada tautan.", en: "No link." },
  web_empty_hint: {
    id: "Buka lewat tombol pendaftaran di layar Klaim Terminal.",
    en: "Open it via the registration button on the Terminal Claim screen.",
  },
  web_in_browser: {
    id: "Halaman ini dibuka di browser.",
    en: "This page was opened in the browser.",
  },
} as const;
