/** Texts for choosing a branch and for binding a device to a terminal. */
export const installTexts = {
  inst_claim_checking: { id: "Memeriksa terminal...", en: "Checking terminal..." },
  inst_claim_invalid: {
    id: "Kode terminal tidak valid di server.",
    en: "Terminal code is not valid on the server.",
  },
  inst_branch_checking: { id: "Memeriksa cabang...", en: "Checking branch..." },
  inst_branch_blocked: {
    id: "Cabang ini tidak aktif - hubungi owner.",
    en: "This branch is not active - contact the owner.",
  },
  inst_pin_saving: { id: "Menyimpan PIN...", en: "Saving PIN..." },
  inst_pin_fail: { id: "Gagal menyimpan PIN - coba lagi.", en: "Failed to save PIN - try again." },
  inst_pin_secure: {
    id: "PIN tersimpan sebagai hash aman di perangkat ini.",
    en: "PIN is stored as a secure hash on this device.",
  },
  inst_title: { id: "Klaim Terminal", en: "Claim Terminal" },
  inst_desc: {
    id: "Pindai QR klaim dari dashboard owner atau masukkan kode terminal untuk menghubungkan perangkat ini ke outlet Anda.",
    en: "Scan the claim QR from the owner dashboard or enter the terminal code to link this device to your outlet.",
  },
  inst_step1: {
    id: "Buka menu Devices di dashboard owner.",
    en: "Open the Devices menu in the owner dashboard.",
  },
  inst_step2: {
    id: "Pindai QR klaim atau salin kode terminal.",
    en: "Scan the claim QR or copy the terminal code.",
  },
  inst_step3: { id: "Ketuk tombol Klaim Terminal.", en: "Tap the Claim Terminal button." },
  inst_scan_frame: { id: "Bingkai QR klaim di sini", en: "Frame the claim QR here" },
  inst_sim_scan: { id: "Simulasikan Hasil Pindai", en: "Simulate Scan Result" },
  inst_code_label: { id: "Kode terminal", en: "Terminal code" },
  inst_code_ph: { id: "cth. ZOVIZ01", en: "e.g. ZOVIZ01" },
  inst_code_format: {
    id: "Format kode: huruf/angka tanpa spasi, maks. 8 karakter (cth. ZOVIZ01).",
    en: "Code format: letters/digits, no spaces, max 8 characters (e.g. ZOVIZ01).",
  },
  inst_code_short: {
    id: "Masukkan kode klaim terminal (min. 4 karakter) atau pindai QR.",
    en: "Enter the terminal claim code (min. 4 characters) or scan the QR.",
  },
  inst_claim_btn: { id: "Klaim Terminal", en: "Claim Terminal" },
  inst_web_btn: { id: "Daftar Akun via Web", en: "Register via Web" },
  inst_no_qr: { id: "Belum punya QR? Lihat cara mendapatkan", en: "No QR yet? See how to get one" },
  inst_help1: {
    id: "1. Masuk ke dashboard owner lewat web.",
    en: "1. Sign in to the owner dashboard on the web.",
  },
  inst_help2: {
    id: "2. Buka menu Devices, lalu tambah terminal.",
    en: "2. Open the Devices menu and add a terminal.",
  },
  inst_help3: {
    id: "3. Pindai QR yang muncul atau salin kodenya ke sini.",
    en: "3. Scan the QR shown or copy the code here.",
  },
  inst_pin_mismatch: {
    id: "Konfirmasi PIN tidak sama. Ulangi.",
    en: "PIN confirmation does not match. Try again.",
  },
  inst_pin_done_title: { id: "Terminal Siap!", en: "Terminal Ready!" },
  inst_pin_done_desc: {
    id: "{b} berhasil ditautkan. PIN kasir tersimpan di perangkat ini - gunakan untuk masuk.",
    en: "{b} linked. The cashier PIN is stored on this device - use it to sign in.",
  },
  inst_pin_enter: { id: "Masuk ke POS ›", en: "Enter POS ›" },
  inst_pin_title: { id: "Buat PIN Kasir", en: "Create Cashier PIN" },
  inst_pin_new: { id: "Masukkan 4 digit PIN baru.", en: "Enter a new 4-digit PIN." },
  inst_pin_confirm: { id: "Ulangi PIN untuk konfirmasi.", en: "Repeat the PIN to confirm." },
  inst_web_title: { id: "Pendaftaran POS", en: "POS Registration" },
  inst_bind_title: { id: "Ikat Perangkat ke Terminal", en: "Bind This Device to a Terminal" },
  inst_bind_desc: {
    id: "Pilih cabang dan terminal, lalu masukkan PIN terminal dari dashboard owner. Ikatan ini tersimpan di perangkat.",
    en: "Select a branch and a terminal, then enter the terminal PIN from the owner dashboard. The binding stays on this device.",
  },
  inst_bind_btn: { id: "Mulai Ikat Terminal", en: "Start Terminal Binding" },
  inst_rebind_btn: {
    id: "Ikat ulang (pindah terminal/cabang)",
    en: "Re-bind (move terminal/branch)",
  },
  inst_bound_as: { id: "Perangkat terikat", en: "Device bound to" },
  inst_pick_branch: { id: "Pilih cabang", en: "Select a branch" },
  inst_pick_terminal: { id: "Pilih terminal", en: "Select a terminal" },
  inst_term_pin_title: { id: "PIN terminal", en: "Terminal PIN" },
  inst_term_pin_ph: { id: "PIN dari dashboard owner", en: "PIN from the owner dashboard" },
  inst_term_pin_short: {
    id: "Masukkan PIN terminal (min. 4 digit).",
    en: "Enter the terminal PIN (min. 4 digits).",
  },
  inst_do_bind: { id: "Ikat Terminal", en: "Bind Terminal" },
  inst_loading: { id: "Memuat...", en: "Loading..." },
  inst_no_contract: {
    id: "Backend baru belum terjangkau (atau belum dikonfigurasi), pakai klaim kode di bawah (server lama).",
    en: "New backend unreachable (or not configured), use the code claim below (legacy server).",
  },
  inst_branch_fail: {
    id: "Daftar cabang tak terjangkau, periksa koneksi atau pakai klaim kode di bawah.",
    en: "Branch list unreachable, check the connection or use the code claim below.",
  },
  inst_term_fail: {
    id: "Daftar terminal tak terjangkau, coba lagi.",
    en: "Terminal list unreachable, try again.",
  },
  inst_term_empty: {
    id: "Belum ada terminal di cabang ini, minta owner menambahkannya dulu.",
    en: "No terminals in this branch yet, ask the owner to add one first.",
  },
  inst_bind_fail: {
    id: "Ikat gagal, PIN salah atau terminal ditolak server.",
    en: "Bind failed, wrong PIN or the server rejected the terminal.",
  },
  inst_kicked: {
    id: "Perangkat ini mengambil alih terminal, sesi perangkat sebelumnya telah digantikan (login baru menang).",
    en: "This device took over the terminal, the previous device session was replaced (new login wins).",
  },
  inst_legacy_title: { id: "Cara lama (server legacy)", en: "Legacy way (legacy server)" },
  inst_no_pin_set: { id: "belum ada PIN", en: "no PIN yet" },

  sel_title: { id: "Pilih Cabang", en: "Select Branch" },
  sel_desc: {
    id: "Terminal ini akan ditautkan ke cabang berikut. Pastikan sesuai dengan lokasi perangkat.",
    en: "This terminal will be linked to the branch below. Make sure it matches the device location.",
  },
  sel_search_ph: { id: "Cari cabang...", en: "Search branches..." },
  sel_empty: {
    id: "Cabang tidak ditemukan. Coba kata kunci lain.",
    en: "No branch found. Try another keyword.",
  },
  sel_built_in: { id: ", daftar cabang bawaan (dev).", en: ", built-in branch list (dev)." },
  sel_choose: { id: "Pilih Cabang", en: "Select Branch" },
  branch_pick_title: { id: "Pilih Cabang", en: "Select Branch" },

  terminal_pick_title: { id: "Pilih Terminal", en: "Select Terminal" },
  terminal_built_in: {
    id: ", daftar terminal bawaan (dev).",
    en: ", built-in terminal list (dev).",
  },
  terminal_pin_title: { id: "PIN Terminal", en: "Terminal PIN" },
  terminal_pin_hint: {
    id: "Masukkan PIN terminal untuk mengikat perangkat ini.",
    en: "Enter the terminal PIN to bind this device.",
  },
  terminal_welcome: {
    id: "{merchant} · Terminal {terminal}",
    en: "{merchant} · Terminal {terminal}",
  },
  terminal_unbound_title: { id: "Terminal belum diikat", en: "Terminal not bound" },
  terminal_unbound_hint: {
    id: "Ikat perangkat ke terminal dulu sebelum melanjutkan.",
    en: "Bind this device to a terminal first to continue.",
  },
  bind_failed: {
    id: "Gagal mengikat terminal, periksa PIN dan coba lagi.",
    en: "Failed to bind terminal, check the PIN and try again.",
  },
  bind_success: { id: "Terminal berhasil diikat.", en: "Terminal bound successfully." },
  exit_branch: { id: "Keluar dari cabang", en: "Exit branch" },
  exit_pin_title: { id: "PIN Supervisor/Owner", en: "Supervisor/Owner PIN" },
  exit_pin_hint: {
    id: "Keluar cabang mengubah peran perangkat, masukkan PIN supervisor/owner.",
    en: "Leaving the branch changes the device role, enter the supervisor/owner PIN.",
  },
  rebind_button: { id: "Ikat ulang terminal", en: "Re-bind terminal" },
  kicked_msg: {
    id: "Sesi Anda di terminal ini digantikan login lain.",
    en: "Your session on this terminal was replaced by another login.",
  },
} as const;
