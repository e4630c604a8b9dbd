package okhttp3.internal.connection

import okhttp3.Connection

class RealConnection : Connection {
  var noNewExchanges = false
}
