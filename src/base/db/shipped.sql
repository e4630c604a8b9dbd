-- The tables as the first release of the app created them. Never change a table in this file, and
-- add no column: migrations do that. Only add new tables, with the columns that they begin with.
CREATE TABLE ms_branchmenu (branchId TEXT NOT NULL, menuId TEXT NOT NULL, stationId TEXT, qty REAL
  DEFAULT 0, flagSoldOut INTEGER DEFAULT 0, flagActive INTEGER DEFAULT 1, syncDate TEXT, PRIMARY KEY
  (branchId, menuId));
CREATE TABLE ms_cashmethod (id TEXT PRIMARY KEY, methodName TEXT, flagActive INTEGER DEFAULT 1,
  sortOrder INTEGER DEFAULT 0, syncDate TEXT);
CREATE TABLE ms_category (id TEXT PRIMARY KEY, categoryName TEXT, sortOrder INTEGER DEFAULT 0,
  flagActive INTEGER DEFAULT 1, syncDate TEXT);
CREATE TABLE ms_coa (id TEXT PRIMARY KEY, coaName TEXT, coaType TEXT, flagActive INTEGER DEFAULT 1,
  syncDate TEXT);
CREATE TABLE ms_member (id TEXT PRIMARY KEY, memberName TEXT, phone TEXT, depositBalance REAL
  DEFAULT 0, syncDate TEXT);
CREATE TABLE ms_menu (id TEXT PRIMARY KEY, menuName TEXT, categoryId TEXT, price REAL DEFAULT 0,
  imageUrl TEXT, stationId TEXT, flagActive INTEGER DEFAULT 1, syncDate TEXT);
CREATE TABLE ms_menuonline (menuId TEXT PRIMARY KEY, menuName TEXT, price REAL DEFAULT 0, stock REAL
  DEFAULT 0, gofoodId TEXT, grabId TEXT, flagActive INTEGER DEFAULT 1, syncDate TEXT);
CREATE TABLE ms_notes (id TEXT PRIMARY KEY, noteName TEXT, categoryId TEXT, flagActive INTEGER
  DEFAULT 1, syncDate TEXT);
CREATE TABLE ms_notescategory (id TEXT PRIMARY KEY, categoryName TEXT, flagActive INTEGER DEFAULT 1,
  syncDate TEXT);
CREATE TABLE ms_paymentmethod (id TEXT PRIMARY KEY, methodName TEXT, methodType TEXT, flagActive
  INTEGER DEFAULT 1, sortOrder INTEGER DEFAULT 0, syncDate TEXT);
CREATE TABLE ms_posuser (id TEXT PRIMARY KEY, username TEXT, pinHash TEXT, password TEXT, authKey
  TEXT, branchId TEXT, role TEXT, syncDate TEXT);
CREATE TABLE ms_posuseraccess (userId TEXT NOT NULL, accessKey TEXT NOT NULL, flagAllow INTEGER
  DEFAULT 1, syncDate TEXT, PRIMARY KEY (userId, accessKey));
CREATE TABLE ms_posuserrole (id TEXT PRIMARY KEY, roleName TEXT, flagActive INTEGER DEFAULT 1,
  syncDate TEXT);
CREATE TABLE ms_promotion (id TEXT PRIMARY KEY, promoCode TEXT, promoName TEXT, promoType TEXT,
  value REAL DEFAULT 0, maxAmount REAL DEFAULT 0, minSpend REAL DEFAULT 0, validFrom TEXT, validTo
  TEXT, flagActive INTEGER DEFAULT 1, syncDate TEXT);
CREATE TABLE ms_setting (key1 TEXT NOT NULL, key2 TEXT NOT NULL, value1 TEXT, value2 TEXT, syncDate
  TEXT, PRIMARY KEY (key1, key2));
CREATE TABLE ms_station (id TEXT PRIMARY KEY, stationName TEXT, printerName TEXT, printerPort TEXT,
  connection TEXT, printerType TEXT, printerMode TEXT, charPerLine INTEGER DEFAULT 32,
  localIdentifier TEXT, flagDefault INTEGER DEFAULT 0, flagActive INTEGER DEFAULT 1,
  flagOpenCashdrawer INTEGER DEFAULT 0, syncDate TEXT);
CREATE TABLE ms_table (id TEXT PRIMARY KEY, tableNo TEXT, sectionId TEXT, capacity INTEGER DEFAULT
  0, status TEXT, syncDate TEXT);
CREATE TABLE ms_terminalsetting (terminalId TEXT NOT NULL, settingKey TEXT NOT NULL, settingValue
  TEXT, flag INTEGER DEFAULT 0, syncDate TEXT, PRIMARY KEY (terminalId, settingKey));
CREATE TABLE ms_voucher (id TEXT PRIMARY KEY, voucherCode TEXT, voucherName TEXT, amount REAL
  DEFAULT 0, quota INTEGER DEFAULT 0, validFrom TEXT, validTo TEXT, status TEXT, syncDate TEXT);
CREATE TABLE tr_applog (id TEXT PRIMARY KEY, level TEXT, tag TEXT, message TEXT, detail TEXT, time
  TEXT, createdAt TEXT);
CREATE TABLE tr_branchexpense (id TEXT PRIMARY KEY, branchId TEXT, coaId TEXT, coaName TEXT, amount
  REAL DEFAULT 0, note TEXT, userId TEXT, expenseDate TEXT, photoPath TEXT, syncDate TEXT, createdAt
  TEXT);
CREATE TABLE tr_branchexpensedocument (id TEXT PRIMARY KEY, expenseId TEXT, docPath TEXT, docType
  TEXT, syncDate TEXT);
CREATE TABLE tr_cancelmenu (id TEXT PRIMARY KEY, salesNum TEXT, menuId TEXT, menuName TEXT, qty REAL
  DEFAULT 0, reasonId TEXT, reasonNote TEXT, userId TEXT, cancelDate TEXT, syncDate TEXT);
CREATE TABLE tr_draftorder (id TEXT PRIMARY KEY, payload TEXT NOT NULL, createdAt TEXT, updatedAt
  TEXT, syncDate TEXT);
CREATE TABLE tr_kitchenticket (id TEXT PRIMARY KEY, ticketNo TEXT, salesNum TEXT, status TEXT,
  createdAt TEXT, updatedAt TEXT, syncDate TEXT);
CREATE TABLE tr_kvoprocessqueue (id TEXT PRIMARY KEY, orderID TEXT, serverID TEXT, tableName TEXT,
  op TEXT, payload TEXT, status TEXT DEFAULT 'antre', createdAt TEXT);
CREATE TABLE tr_memberdeposit (id TEXT PRIMARY KEY, memberId TEXT, branchId TEXT, trxType TEXT,
  amount REAL DEFAULT 0, balanceAfter REAL DEFAULT 0, userId TEXT, trxDate TEXT, syncDate TEXT);
CREATE TABLE tr_membertransactionlog (id TEXT PRIMARY KEY, memberId TEXT, trxType TEXT, amount REAL
  DEFAULT 0, balanceAfter REAL DEFAULT 0, userId TEXT, trxDate TEXT, syncDate TEXT);
CREATE TABLE tr_platformfee (id TEXT PRIMARY KEY, salesNum TEXT, platform TEXT, feeAmount REAL
  DEFAULT 0, syncDate TEXT);
CREATE TABLE tr_printqueue (id TEXT PRIMARY KEY, payload TEXT, target TEXT, status TEXT DEFAULT
  'antre', createdAt TEXT);
CREATE TABLE tr_sales_seq (terminalCode TEXT NOT NULL, ymd TEXT NOT NULL, lastN INTEGER DEFAULT 0,
  PRIMARY KEY (terminalCode, ymd));
CREATE TABLE tr_saleshead (salesNum TEXT PRIMARY KEY, branchId TEXT, terminalId TEXT, userId TEXT,
  salesDate TEXT, salesMode TEXT, tableNo TEXT, customerName TEXT, subtotal REAL DEFAULT 0, discount
  REAL DEFAULT 0, discountName TEXT, tax REAL DEFAULT 0, serviceCharge REAL DEFAULT 0, voucherAmount
  REAL DEFAULT 0, voucherCode TEXT, platformFee REAL DEFAULT 0, rounding REAL DEFAULT 0, grandTotal
  REAL DEFAULT 0, paidAmount REAL DEFAULT 0, changeAmount REAL DEFAULT 0, paymentMethod TEXT,
  paymentType TEXT, memberId TEXT, status TEXT DEFAULT 'open', note TEXT, queueNumber TEXT, refNum
  TEXT, externalId TEXT, onlineOrderId TEXT, cashierName TEXT, createdAt TEXT, updatedAt TEXT,
  syncDate TEXT, printedCount INTEGER DEFAULT 0);
CREATE TABLE tr_salesinfo (id TEXT PRIMARY KEY, salesNum TEXT, infoKey TEXT, infoValue TEXT,
  syncDate TEXT);
CREATE TABLE tr_salesmenu (id TEXT PRIMARY KEY, salesNum TEXT, menuId TEXT, menuName TEXT, qty REAL
  DEFAULT 0, price REAL DEFAULT 0, discount REAL DEFAULT 0, subtotal REAL DEFAULT 0, note TEXT,
  stationId TEXT, status TEXT, syncDate TEXT, createdAt TEXT);
CREATE TABLE tr_salesmenuextra (id TEXT PRIMARY KEY, salesMenuId TEXT, salesNum TEXT, extraId TEXT,
  extraName TEXT, qty REAL DEFAULT 0, price REAL DEFAULT 0, subtotal REAL DEFAULT 0, syncDate TEXT);
CREATE TABLE tr_salespayment (id TEXT PRIMARY KEY, salesNum TEXT, paymentMethod TEXT, paymentType
  TEXT, amount REAL DEFAULT 0, tendered REAL DEFAULT 0, changeAmount REAL DEFAULT 0, refNo TEXT,
  edcBatch TEXT, syncDate TEXT, createdAt TEXT);
CREATE TABLE tr_salesvoucherusage (id TEXT PRIMARY KEY, salesNum TEXT, voucherCode TEXT, status
  TEXT, syncDate TEXT);
CREATE TABLE tr_shiftlog (id TEXT PRIMARY KEY, branchId TEXT, terminalId TEXT, userId TEXT,
  shiftName TEXT, clockIn TEXT, clockOut TEXT, cashInDrawer REAL DEFAULT 0, totalSales REAL DEFAULT
  0, status TEXT, syncDate TEXT);
CREATE TABLE tr_shiftlogdetail (id TEXT PRIMARY KEY, shiftId TEXT, paymentMethod TEXT, totalAmount
  REAL DEFAULT 0, totalTrx INTEGER DEFAULT 0, syncDate TEXT);
CREATE TABLE tr_sync (syncType TEXT PRIMARY KEY, pushDateTime TEXT, pullDateTime TEXT);
CREATE TABLE tr_transactionlogapi (id TEXT PRIMARY KEY, url TEXT, method TEXT, reqBody TEXT, resCode
  INTEGER DEFAULT 0, resBody TEXT, createdAt TEXT);
CREATE TABLE tr_voidtrail (id TEXT PRIMARY KEY, salesNum TEXT, branchId TEXT, grandTotal REAL
  DEFAULT 0, discount REAL DEFAULT 0, service REAL DEFAULT 0, feeQEL REAL DEFAULT 0, packaging REAL
  DEFAULT 0, tip REAL DEFAULT 0, ongkir REAL DEFAULT 0, reasonId TEXT, reasonNote TEXT, userId TEXT,
  voidDate TEXT, syncDate TEXT);
