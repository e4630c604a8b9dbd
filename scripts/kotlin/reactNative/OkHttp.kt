package okhttp3

import java.io.File
import java.io.IOException
import java.net.InetAddress
import java.net.InetSocketAddress
import java.net.Proxy
import java.util.concurrent.TimeUnit

open class OkHttpClient {
  class Builder {
    fun cache(cache: Cache?) = this

    fun connectionPool(connectionPool: ConnectionPool) = this

    fun dns(dns: Dns) = this

    fun eventListener(eventListener: EventListener) = this

    fun callTimeout(timeout: Long, unit: TimeUnit) = this

    fun pingInterval(interval: Long, unit: TimeUnit) = this

    fun addNetworkInterceptor(interceptor: Interceptor) = this

    fun build() = OkHttpClient()
  }
}

class Cache(directory: File, maxSize: Long)

class ConnectionPool {
  fun evictAll() {}
}

interface Dns {
  fun lookup(hostname: String): List<InetAddress>

  companion object {
    val SYSTEM: Dns
      get() = TODO()
  }
}

abstract class EventListener {
  open fun connectEnd(
    call: Call,
    inetSocketAddress: InetSocketAddress,
    proxy: Proxy,
    protocol: Protocol?,
  ) {}

  open fun connectFailed(
    call: Call,
    inetSocketAddress: InetSocketAddress,
    proxy: Proxy,
    protocol: Protocol?,
    ioe: IOException,
  ) {}
}

enum class Protocol

interface Interceptor {
  @Throws(IOException::class) fun intercept(chain: Chain): Response

  interface Chain {
    fun request(): Request

    @Throws(IOException::class) fun proceed(request: Request): Response

    fun connection(): Connection?

    fun call(): Call
  }
}

class Request

class Response

interface Connection

interface Call {
  fun isCanceled(): Boolean
}
