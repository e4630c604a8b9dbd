/** Texts of the QR scanner. */
export const scanTexts = {
  scan_title: { id: "Pindai QR", en: "Scan QR" },
  scan_camera_manual: { id: "Kamera + input manual", en: "Camera + manual input" },
  scan_frame_title: { id: "Pindai Kode QR", en: "Scan QR Code" },
  scan_tab_claim: { id: "Klaim", en: "Claim" },
  scan_tab_qel: { id: "Pesanan", en: "Tamboru Order" },
  scan_tab_member: { id: "Member", en: "Member" },
  scan_tab_voucher: { id: "Voucher", en: "Voucher" },
  scan_hint_claim: {
    id: "Pindai QR klaim terminal dari server untuk mengikat perangkat ini.",
    en: "Scan the terminal claim QR from the server to bind this device.",
  },
  scan_hint_qel: {
    id: "Pindai QR/tagihan pesanan online untuk membuka detailnya.",
    en: "Scan the online order QR/bill to open its details.",
  },
  scan_hint_member: {
    id: "Pindai kartu/QR member untuk menautkan ke transaksi.",
    en: "Scan the member card/QR to link it to the transaction.",
  },
  scan_hint_voucher: {
    id: "Pindai QR voucher atau masukkan kode manual.",
    en: "Scan the voucher QR or enter the code manually.",
  },
  scan_camera_on: { id: "Aktifkan Kamera", en: "Enable Camera" },
  scan_camera_off: { id: "Matikan Kamera", en: "Disable Camera" },
  scan_rescan: { id: "Scan Ulang", en: "Rescan" },
  scan_use: { id: "Gunakan", en: "Use" },
  scan_empty: {
    id: "Belum ada hasil scan - arahkan kamera atau masukkan kode manual.",
    en: "No scan result yet - point the camera or enter the code manually.",
  },
  scan_manual_pre: { id: "Atau masukkan kode manual (", en: "Or enter the code manually (" },
  scan_manual_post: { id: ")", en: ")" },
  scan_check: { id: "Cek Kode", en: "Check Code" },
  scan_need_code: { id: "Isi kode manual dulu.", en: "Enter the manual code first." },
  scan_denied: {
    id: "Izin kamera ditolak - pakai input manual di bawah.",
    en: "Camera permission denied - use manual input below.",
  },
  scan_desc_voucher_pre: { id: "Voucher - Potongan ", en: "Voucher - " },
  scan_unknown_voucher: {
    id: "Kode voucher tidak dikenal di data lokal.",
    en: "Voucher code not found in local data.",
  },
  scan_unknown_member: {
    id: "ID member tidak dikenal di data lokal.",
    en: "Member ID not found in local data.",
  },
  scan_nav_fail: { id: "Tak bisa membuka layar klaim.", en: "Could not open the claim screen." },
  scan_short: {
    id: "Kode terlalu pendek - minimal 3 karakter.",
    en: "Code too short - at least 3 characters.",
  },
} as const;
